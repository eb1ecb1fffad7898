// What the windows of both generations of nesting are made of: the picture with its status and
// history, the settings in their presets, the menus, and what Apply, Stop and OK do.
#pragma once

#include <QToolButton>

#include "nesting/session/NestingView.h"
#include "ui/Form.h"
#include "ui/PresetList.h"

namespace nesting {

// Both generations keep these in one file.
bool ShowsMessages();
ColorSource StoredColorSource();

// Reads the selection as curves, and warns when more than `unmentioned` shapes were none.
bool LoadSelectionToNest(TZelkShapes& shapes, int unmentioned);

// Framed lines on coloured ground. Without a text they take no room.
TextLabel* AddNotice(Rows rows, const char* name, const QColor& ground);

class NestingForm : public TForm {
 public:
  // With a number from 1 on, it nests with that preset and writes the result without the user.
  void Start(int preset);

  bool Stopping() override;
  bool Confirm() override;
  void done(int result) override;

 protected:
  NestingForm(Nesting& nesting, FormOptions options);

  // The parts of the window, in the order in which they are added.
  void AddPicture(Rows rows, const char* name, NestingPicture* picture);
  QToolButton* AddHistoryButton(const char* name, std::string_view caption,
                                std::function<void()> press);
  QTabWidget* AddPresetsAndMain(Rows rows,
                                const PresetOptions& own);  // only `replaces` and `submenu` count
  void AddSheetOrder(Rows layout, const std::vector<std::string>& moreOrders);
  void AddOutput(Rows layout);
  void AddExactDistance(Rows page);
  void AddOptionItems(PopupMenu& menu, const std::string& colorItemName);  // the name gets 0 to 2
  void AddShapeItemsAndButtons(bool unticks = false);  // A second click brings back the default.

  // What differs between the generations.
  virtual void Nest(Progress& progress, const std::function<void()>& afterRun) = 0;
  virtual void ShowOriginal() = 0;
  virtual void ShowResult(int index) = 0;
  virtual void ShowState() = 0;                 // in the texts and buttons round the picture
  virtual UserClickArr& Choices() = 0;          // what the shapes' menu changes
  virtual void ContainerChosen(int shape) = 0;  // or given up; Choices() tells
  virtual int SelectedLast() const { return 0; }

  TNestParameters Parameters() const;
  bool LastIsContainer() const { return lastIsContainer_; }
  void FollowContainerBox();  // for ValuesChanged

  void ShowStored(std::optional<int> index);  // none: there is no result any more
  void ShowLayout();
  void ShowTexts();

  Nesting& nesting_;
  PresetList* preset_CB;
  NestingPicture* picture_;
  TextLabel* StatusText;
  QToolButton *ButtonShowOriginal, *ButtonPrev, *ButtonBest, *ButtonNext, *ButtonClear;

 private:
  void AddStatus(QHBoxLayout& line);
  void AddHistory();
  void AddSize(Rows size);
  void AddOptions(Rows options);
  bool Apply();

  NestingSettings settings_;
  bool usesPage_ = false;
  bool lastIsContainer_ = false;  // the shape selected last, by the settings
  bool hadContainer_ = false;     // the same, as the picture shows it

  TZelkSpinEdit* Distance;
  UnitList* ecUnits;
  QCheckBox* Use_Last_As_Container;
  TextLabel* NotPlaced;
  QPushButton* ButtonStop;
  QHBoxLayout* history_;
  PopupMenu* shapeMenu_;
  int menuShape_ = 0;
};

}  // namespace nesting
