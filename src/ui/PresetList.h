// Named sets of values: a list to choose from, and beside it a menu to save, add, delete and
// rename.
//
//   preset_CB = Presets("preset_CB", {.file = "TDoorPanels/Profiles.ini", .sorted = true});
//   ... the rows ...
//   preset_CB->Hold({size, options});
//
// A window with presets keeps its values in them, and loads and saves them when it opens and
// closes.
#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "base/Message.h"
#include "ui/ItemList.h"
#include "ui/PopupMenu.h"
#include "ui/Settings.h"

class TForm;
struct Controls;

// The control names of the menu's button and items.
struct PresetNames {
  const char* button = "ButtonProfilePopUp";
  const char* save = "PresetSave";
  const char* add = "PresetAdd";
  const char* remove = "PresetDelete";
  const char* rename = "PresetEdit";
};

struct PresetOptions {
  std::string file = {};    // below the settings folder; a section for each preset
  std::string chosen = {};  // where the number of the chosen one is kept; else Config.ini beside it
  std::string section = "Main";
  std::string key = "Selected";
  std::string nameIfNone = "New";      // the first one
  std::string nameIfDeleted = "Form";  // takes the values while the list is empty
  std::string proposal = " (new)";     // follows the present name when one is added; none: no name
  bool sorted = false;                 // else in the order of the file
  bool replaces = true;  // a name that is taken: asks whether to replace that preset, else refuses
  // The menu. An item without a caption is left out.
  std::string save = "Save";
  std::string add = "Add";
  std::string remove = "Delete";
  std::string rename = "Edit";
  std::string submenu = {};  // the caption of the menu in which these items stand, if any
  PresetNames names = {};
  std::string title = "Preset";  // stands over the name
};

// Asks for a name that can stand in a settings file, and whether another preset of that name may be
// replaced; without `replaces` such a name is refused. None when the user gives up.
std::optional<std::string> AskPresetName(const QComboBox& presets, const std::string& proposal,
                                         bool replaces = true);

class PresetList : public ItemList {
  Q_OBJECT
 public:
  PresetList(TForm& form, PresetOptions options);

  void Hold(const Controls& controls);
  std::string Name() const { return currentText().toStdString(); }  // none: all are deleted
  PopupMenu* Menu() const { return menu_; }                         // a window may add items

  void Choose(int number);  // from 1, for runs without the user
  void Save();              // the values on the screen, under the present name
  void Load();              // the chosen one

  // What these show now is no change of the user's: the window has set it by itself, or it is only
  // a look at something else. So nobody is asked to save it before another preset is chosen.
  void PassOver(const Controls& controls);

  // The window calls these when it opens and closes; they load and save the chosen preset.
  void Open();
  void Close();

 private:
  void LoadChosen();
  bool MayLeave(Buttons buttons = Buttons::kYesNoCancel);
  void Add();
  void Delete();
  void Rename();
  void StorePresent();
  std::string NameToStore() const { return count() > 0 ? Name() : options_.nameIfDeleted; }
  void Store(const std::string& name, const std::string& former);
  void SaveAs(const std::string& name);
  void Refill(const std::string& chosen);
  void KeepNumber();
  SettingsValues HeldValues() const;
  void Remember(const std::string& name);  // that this preset has the values on the screen

  TForm& form_;
  PresetOptions options_;
  PopupMenu* menu_;
  std::vector<QWidget*> held_;
  std::pair<std::string, SettingsValues> stored_;  // the preset as the file held it last
  std::set<SettingsValues::value_type> unasked_;   // the same in full, and what was passed over
  int opened_ = -1;  // the number by which the settings know the chosen one, if they do
};
