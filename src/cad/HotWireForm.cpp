#include <QPainter>

#include "base/Translate.h"
#include "bridge/HostState.h"
#include "cad/Common.h"
#include "cad/HotWire.h"
#include "cad/Launchers.h"
#include "ui/Form.h"
#include "ui/LoadSelection.h"
#include "ui/PopupMenu.h"
#include "ui/Preview.h"

namespace cad {

class THotWireFm : public TForm {
 public:
  explicit THotWireFm(TZelkShapes contours)
      : TForm("Hotwire cutting", {.keepsPlace = true, .size = {1089, 562}}),
        wire_(std::move(contours)) {
    AddPreview();
    Label1 = Status("Label1");
    auto options = Row();
    options.Check("FAutoDrawNodes", "Auto draw nodes", &autoDrawNodes_);
    options.Check("UseShapeNodesOnly", "Use only shape nodes", &wire_.NodesOnly);
    AddButtons();
    FillHotWirePreview();
    PreviewImage->Fit();
  }

  void ValuesChanged() override { PreviewImage->update(); }

  bool Confirm() override {
    wire_.WriteBesideSelection();
    return true;
  }

  void done(int result) override {
    if (result == Accepted || !wire_.HasJoins() || AgreesToLoseResult()) TForm::done(result);
  }

 protected:
  // Escape first drops the picked node, and closes the window only when there is none.
  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() != Qt::Key_Escape || !wire_.Source()) return TForm::keyPressEvent(event);
    wire_.DropSource();
    FillHotWirePreview();
  }

 private:
  // These are in pixels.
  static constexpr int kReach = 5, kNodeMark = 3, kSourceMark = 7, kSourcePen = 3;

  void AddPreview() {
    PreviewImage = Fill("PreviewImage", new TZelkPreviewImage);
    prompt_ = CaptionOver(PreviewImage, "Prompt", Qt::AlignTop | Qt::AlignHCenter, Qt::yellow);
    CaptionOver(PreviewImage, "Hint", Qt::AlignBottom | Qt::AlignHCenter)
        ->Show(TranslateText("Right click to see nodes"));
    PreviewImage->SetOverlay([this](QPainter& painter) { DrawPathNodes(painter); });
    PreviewImage->OnClick = [this](const PreviewMouse& mouse) { Click(mouse); };
    PreviewImage->OnMove = [this](const PreviewMouse&) { PreviewImage->update(); };
  }

  void AddButtons() {
    const auto change = [this](const char* name, std::string_view caption, auto work) {
      return Action(name, caption, [this, work] {
        work();
        FillHotWirePreview();
      });
    };
    AddButton(OK.Named("Button1", "Apply"));
    change("Button2", "Reset", [this] {
      wire_.Reset();
      PreviewImage->Fit();
    });
    auto* automatic = change("Button3", "Semiautomatic", [this] { wire_.Semiautomatic = true; });
    auto* manual = change("Button4", "Manual", [this] { wire_.Semiautomatic = false; });
    auto* undo = change("Button5", "Undo", [this] { wire_.Undo(); });
    PressOften(undo);
    Action("Button6", "Create helpers", [menu = HelperMenu()] { menu->OpenAtMouse(); });
    EnableWhen(automatic, [this] { return !wire_.Semiautomatic; });
    EnableWhen(manual, [this] { return wire_.Semiautomatic; });
    EnableWhen(undo, [this] { return wire_.CanUndo(); });
  }

  PopupMenu* HelperMenu() {
    auto* menu = new PopupMenu(*this);
    menu->setObjectName("PopupMenu1");
    constexpr const char* kSides[] = {"Left", "Top", "Right", "Bottom"};
    for (int side = 0; side < std::ssize(kSides); ++side) {
      menu->Item(("Helper" + std::to_string(side)).c_str(), kSides[side], [this, menu, side] {
        menu->actions()[side]->setEnabled(false);
        wire_.AddHelperLine(static_cast<HelperSide>(side));
        FillHotWirePreview();
      });
    }
    return menu;
  }

  void Click(const PreviewMouse& mouse) {
    allNodes_ = mouse.button == Qt::RightButton;
    if (allNodes_) return PreviewImage->update();
    if (const PreviewHit hit = PreviewImage->ShapeAt(mouse.point, kReach))
      wire_.Pick(hit.shape, mouse.point, kReach / PreviewImage->Koeff());
    else
      wire_.PickNothing();
    FillHotWirePreview();
    ApplyRules();
  }

  void FillHotWirePreview() {
    const TZelkOnePath* source = wire_.Source() ? &wire_.PathOf(*wire_.Source()) : nullptr;
    PreviewImage->Shapes.clear();
    PreviewImage->Add(wire_.Shapes(), [source](const TZelkOneShape&, const TZelkOnePath& path) {
      return PreviewPen{path.Area() > 0 ? Rgb{0, 0, 255} : Rgb{255, 0, 0},
                        &path == source ? kSourcePen : 1};
    });
    Label1->Show(TranslateText("Path count") + " " + std::to_string(wire_.PathCount()));
    const char* first = wire_.Semiautomatic ? "Pick source path" : "Pick node on source path";
    prompt_->Show(TranslateText(source ? "Pick node on target path" : first));
  }

  // Helper points have no extent, so without their marks they could not be seen.
  void DrawPathNodes(QPainter& painter) const {
    for (const TZelkOneShape& shape : wire_.Shapes().Shape) {
      if (wire_.IsBesideContours(shape))
        PreviewImage->DrawMarker(painter, shape.Curve.Path.front().ArrayOfNodes(0), kNodeMark);
      for (const TZelkOnePath& path : shape.Curve.Path) {
        const bool underMouse = PointInRect(PreviewImage->MousePoint(), path.BoundBox());
        if (!allNodes_ && !(autoDrawNodes_ && underMouse)) continue;
        for (const TZelkOneSegment& segment : path.Segment)
          PreviewImage->DrawMarker(painter, segment.StartNode, kNodeMark);
      }
    }
    if (const auto& source = wire_.Source()) {
      const TNodeSimple start = wire_.NodesOnly ? wire_.NodeOf(*source) : source->Point;
      PreviewImage->DrawMarker(painter, start, kSourceMark);
    }
  }

  HotWire wire_;
  bool autoDrawNodes_ = true;
  bool allNodes_ = false;  // from a right click until the next click
  TZelkPreviewImage* PreviewImage;
  TextLabel *Label1, *prompt_;
};

void RunHotWireTool() {
  TZelkShapes contours;
  if (!RequireSelection() || !LoadSelectionViaCMXWithWaitWindow(contours)) return;
  if (!AllPathsClosed(contours)) return ShowError(TranslateText(texts::kPathsMustBeClosed));
  if (contours.ShapeCount() > 0) THotWireFm(std::move(contours)).Run();
}

}  // namespace cad
