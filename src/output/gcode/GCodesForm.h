// The window of the G-code tool. GCodesForm.cpp has its heads, colours and commands,
// GCodePresetsForm.cpp the editors of the presets, GCodesView.cpp the picture and the simulation.
#pragma once

#include <QScrollBar>

#include "output/gcode/GCodeJob.h"
#include "output/gcode/Simulation.h"
#include "ui/Form.h"
#include "ui/Playback.h"
#include "ui/RowTable.h"

namespace output {

class TGCodes2021Fm : public TForm {
 public:
  explicit TGCodes2021Fm(GCodeSource source);

  void Loaded() override;
  void ValuesChanged() override;
  void SaveSettings();

 private:
  // A list of presets. The editors are bound to `edited`, a copy of the one at `position`. Below 0
  // none is chosen: a head has no job when its own was deleted.
  template <class Preset>
  struct Shelf {
    std::vector<Preset>& all;
    void (TGCodes2021Fm::*show)(int position);
    bool asksForName = false;  // of a new one
    QComboBox* list = nullptr;
    int position = 0;
    Preset edited = all.front();

    void Take(int other) {
      position = other;
      if (position >= 0) edited = all[position];
    }
    void Keep() {
      if (position >= 0) all[position] = edited;
    }
  };

  static constexpr int kToolPage = 1;  // of MethodPage

  // The presets.
  void AddMachineList(Rows rows);
  void AddJobOptions(Rows group);
  void AddToolPage(Rows page);
  void AddMachinePage(Rows page);
  template <class Preset>
  void AddList(Rows rows, const char* name, Shelf<Preset>& shelf);
  template <class Preset>
  void AddListButtons(Rows rows, const std::string& stem, Shelf<Preset>& shelf);
  template <class Preset>
  void AddClick(Shelf<Preset>& shelf);
  template <class Preset>
  void DeleteClick(Shelf<Preset>& shelf);
  template <class Preset>
  void EditClick(Shelf<Preset>& shelf);
  void FillLists();
  void ShowPresets();
  void CNCCBChange(int position);
  void JobNameCBChange(int position);
  void ToolNameCBChange(int position);
  void ShowJobTool();

  // Heads, colours and commands.
  void AddHeadList(Rows group);
  void AddColorList(Rows group);
  void ShowHeads();
  void MethodPageChange();
  GCodePlan Plan() const;
  void ButtonGenerateClick();
  bool GenerateIfStale();
  void ButtonExportClick();

  // The picture.
  void AddPicture(Rows column);
  void AddViewButtons(Rows row);
  void AddPlayButtons(Rows row);
  void FillPreviewImage();
  void AddHeadPaths(const TZelkShapes& shapes);
  void Highlight(int color);
  void PCCMouseDown(const PreviewMouse& mouse);
  void Play(int nodesPerTick);
  void Pause();
  void SimulationTimerTimer();
  void PaintSimulationNode(QPainter& painter, int index) const;

  const GCodeSource source_;
  std::vector<int> ColorHead;
  GCodePresets presets_ = LoadGCodeSettings();
  const GCodePresets opened_ = presets_;
  int openedMachine_ = 0;
  Shelf<TCNC> machine_{presets_.GCodeCNCs, &TGCodes2021Fm::CNCCBChange, true};
  Shelf<TOneJob> job_{presets_.GCodeJobs, &TGCodes2021Fm::JobNameCBChange};
  Shelf<TOneTool> tool_{presets_.GCodeTools, &TGCodes2021Fm::ToolNameCBChange};
  bool showsPresets_ = false;  // Until then the editors hold nothing worth keeping.
  int headCountItem_ = 0;
  int shownHead_ = 0;                  // whose job is in the editors
  std::optional<int> jobToolBefore_;   // the job's own, when the cutter in the editors was chosen
  std::string startLines_, endLines_;  // as the memos hold them

  std::optional<GCodeJob> generated_;
  std::vector<TSimulationNode> SimulationNodes;  // empty until the first play of a generation
  int SimulationStep = 1;
  int SimulationLastPosition = 0;

  QTabWidget* MethodPage;
  RowTable *CNCHeadList, *ColorListBox, *GCodeListView;
  QComboBox* JobToolIndex;
  QCheckBox* HideUnUsedColors;
  UnitList* ecUnits;
  QPushButton* ButtonGenerate;
  TZelkPreviewImage* PCC;
  Playback* playback_;
  QScrollBar* SimulationScrollBar;
  QToolButton *SimulationSpeedButton1, *SimulationSpeedButton2, *DrawOriginalShapes;
  std::array<QToolButton*, kHeads> DrawHead;
};

}  // namespace output
