/*
 * Runs a window in which the user marks nodes on the letters, has their strips calculated and
 * writes them out. The constructor prepares the letters once; a click then stores a pick, and menu
 * items and double clicks act on the node it names. ShowStrips keeps the calculated result,
 * FillEdgeRollPreview draws it with the letters, and Write puts out that kept result. A change to
 * the nodes therefore reaches the strips only through the next ShowStrips.
 */
#include "letters/strips/RollForm.h"

#include <QEvent>
#include <QWindow>

#include "base/Translate.h"
#include "bridge/OwnStep.h"
#include "letters/Strokes.h"

namespace letters {

namespace {

constexpr Rgb kRed{255, 0, 0};

PenRule Pen(Rgb color, int width = 1) {
  return [=](const TZelkOneShape&, const TZelkOnePath&) { return PreviewPen{color, width}; };
}

}  // namespace

RollForm::RollForm(TZelkShapes selection, FormOptions options)
    : TForm("Edge roll", options), EdgeRollShapes(std::move(selection)) {
  // The |= has no short circuit, so JoinStrokes runs on the remaining letters even after one was
  // found crossing.
  for (TZelkOneShape& letter : EdgeRollShapes.Shape)
    outlinesCross_ |= JoinStrokes(letter) == Strokes::kCrossing;
  OrientEdgeRollPaths(EdgeRollShapes);
  PreviewImage = Column().Fill("PreviewImage", new TZelkPreviewImage);
  PopupMenu1 = new PopupMenu(*this);
  // A filter on the application sees the events of all its windows, so it is in place only while
  // the menu is open.
  connect(PopupMenu1, &QMenu::aboutToShow, this, [this] { qApp->installEventFilter(this); });
  connect(PopupMenu1, &QMenu::aboutToHide, this, [this] { qApp->removeEventFilter(this); });
  PopupMenu1->Item("Helper0", "Set first node", [this] {
    if (!picked_.onNode || !picked_.PathIn(EdgeRollShapes).Closed()) return;
    // The pick follows its node: for node 5, SetFirstNode gets 5 and picked_ keeps 0, so a double
    // click that comes next still means the same node.
    SetFirstNode(picked_.PathIn(EdgeRollShapes), std::exchange(picked_.node, 0));
    FillEdgeRollPreview();
  });
  PreviewImage->OnClick = [this](const PreviewMouse& mouse) {
    picked_ = PickNode(*PreviewImage, EdgeRollShapes, mouse.point);
    if (picked_.onNode && picked_.PathIn(EdgeRollShapes).Closed()) PopupMenu1->OpenAtMouse();
  };
  PreviewImage->OnDoubleClick = [this](const PreviewMouse& mouse) {
    picked_ = PickNode(*PreviewImage, EdgeRollShapes, mouse.point);
    AddOrUnmarkNode();
  };
}

// The first click on a node opens the menu under the mouse, whose window then gets the second one.
// It is taken before others see it, who might hold it for a stray click.
bool RollForm::eventFilter(QObject* object, QEvent* event) {
  if (event->type() != QEvent::MouseButtonDblClick || object != PopupMenu1->windowHandle())
    return TForm::eventFilter(object, event);
  Guarded([this] { AddOrUnmarkNode(); });
  return true;
}

void RollForm::AddOrUnmarkNode() {
  PopupMenu1->close();
  if (!picked_) return;
  TZelkOnePath& path = picked_.PathIn(EdgeRollShapes);
  // A picked node loses its mark; a point between nodes becomes a new plain node.
  SetMark(path, picked_.onNode ? picked_.node : path.AddPoint(picked_.point).index, kPlainNode);
  // A new node can shift the numbers of others, so the old pick must not be used again.
  picked_ = {};
  FillEdgeRollPreview();
}

void RollForm::AddNodeItem(const char* name, std::string_view caption, RollNode mark,
                           std::function<bool()> offered) {
  // Without a picked node this gives kPlainNode, which hides the item below. The lambdas copy it,
  // because they outlive this call.
  const auto present = [this] {
    return picked_.onNode ? MarkAt(picked_.PathIn(EdgeRollShapes), picked_.node) : kPlainNode;
  };
  QAction* item = PopupMenu1->Tick(
      name, caption, [=] { return present() == mark; },
      [=, this] {
        if (picked_.onNode) SetMark(picked_.PathIn(EdgeRollShapes), picked_.node, mark);
        PreviewImage->update();
      });
  PopupMenu1->OnOpening([=] { item->setVisible(offered() && present() != kPlainNode); });
}

// The fields get pointers into smooth_ and createFace_, so the form must outlive them. Only the
// depth's name comes without the prefix.
std::vector<TZelkSpinEdit*> RollForm::AddSmoothEdge(Rows rows, const std::string& prefix,
                                                    const char* depthName, double thinnest) {
  const auto length = [&](const char* name, const char* caption, double* value, Range range) {
    return rows.Length((prefix + name).c_str(), caption, value, range);
  };
  const auto check = [&](const char* name, const char* caption, bool* on) {
    return rows.Check((prefix + name).c_str(), caption, on);
  };
  rows.Length(depthName, "Depth", &smooth_.Depth, {0, 1000});
  length("MaterialWidth", "Material width", &smooth_.MaterialWidth, {thinnest, 60});
  length("BendingRadius", "Outside bending radius", &smooth_.BendingRadius, {0.1, 60});
  length("BendingRadius2", "Inside bending radius", &smooth_.BendingRadius2, {0.1, 60});
  check("CreateFace", "Automatically create face", &createFace_);
  check("FixFace", "Fix shapes (experimental)", &smooth_.FixFace);
  auto* useTools = check("UseToolsD", "Use tools diameters", &smooth_.UseToolsD);
  const std::vector tools{
      length("ToolCuttingD", "Cutting tool diameter", &smooth_.ToolCuttingD, {0, 30}),
      length("ToolMillingD", "Milling tool diameter", &smooth_.ToolMillingD, {0.5, 30})};
  auto* useLongest = check("UseEdgeMaxLength", "Use edge max length", &smooth_.UseEdgeMaxLength);
  auto* longest = length("EdgeMaxLength", "Edge max length", &smooth_.EdgeMaxLength, {100, 5000});
  for (TZelkSpinEdit* tool : tools) ChooseWhenTyped(tool, useTools);
  ChooseWhenTyped(longest, useLongest);
  // A share of the thickness, hence 0 to 1: at 0.5 the neutral line of 4 mm material lies 2 mm
  // deep.
  rows.Number((prefix + "MaterialBendKerf").c_str(), "Material bend compensation",
              &smooth_.MaterialBendKerf, {0, 1});
  return tools;
}

// Must come before ShowStrips and Write, which hand applyButton_ to RunBusy.
void RollForm::AddBarAndApply(Rows column, std::function<void()> apply) {
  column.Bar("ProgressBar1");
  applyButton_ = Action("ButtonApply", "Apply", std::move(apply));
}

EdgeRollResult RollForm::SmoothStrips(Progress& progress) const {
  if (smooth_.MaterialWidth > smooth_.BendingRadius)
    ShowError(TranslateText("Bending radius must be bigger than material width!"));
  // With false, bends stay within a strip, which ends only at a cut node or with the path.
  return RunEdgeRollWithThickness(EdgeRollShapes, smooth_, false, progress);
}

bool RollForm::ShowStrips(const std::function<EdgeRollResult(Progress&)>& make) {
  if (!RunBusy([&](Progress& progress) { result_ = make(progress); }, applyButton_)) return false;
  FillEdgeRollPreview();
  if (outlinesCross_) ShowError(TranslateText(kOutlinesCross));
  constexpr int kLinesOfCross = 2;
  // Bends beside curves have crosses of their own, two lines each. With 3 such bends, 6 lines are
  // accounted for, and 8 mean that another problem is marked too.
  if (result_.EdgeRollProblemShapes.ShapeCount() > kLinesOfCross * result_.BendsBesideCurves) {
    ShowError(TranslateText(
        "Some segments in objects causes problems! They are marked. Result can have errors. See on "
        "site how to prepare objects and how to fix them before creating edge roll."));
  }
  if (result_.BendsBesideCurves > 0) {
    ShowError(TranslateText(
        "The strips are too long or too short at marked bends beside curves: tick \"Fix shapes "
        "(experimental)\"."));
  }
  return true;
}

// The face is a step of its own, but does not stay without its strips: the next OK would double it.
bool RollForm::Write(std::optional<FaceRule> face) {
  const auto write = [&](Progress&) {
    OwnStep faceStep;
    if (face) {
      CreateEdgeRollFace(EdgeRollShapes, smooth_, *face);
      // Called only once the face exists, so that TakeBack can undo it when WriteEdgeRoll throws.
      faceStep.Remember();
    }
    try {
      WriteEdgeRoll(result_);
    } catch (...) {
      faceStep.TakeBack();
      throw;
    }
  };
  return RunBusy(write, applyButton_);
}

// Starts the picture anew with the letters, coloured by the sign of each path's area. Before the
// first ShowStrips result_ is empty, and only the letters appear.
void RollForm::FillEdgeRollPreview() {
  PreviewImage->Replace(EdgeRollShapes, [](const TZelkOneShape&, const TZelkOnePath& path) {
    return PreviewPen{path.Area() > 0 ? Rgb{0, 0, 255} : kRed};
  });
  PreviewImage->Add(result_.EdgeRollCutShapes, Pen({}));
  PreviewImage->Add(result_.EdgeRollMillShapes, Pen(kRed));
  PreviewImage->Add(result_.EdgeRollLegendShapes, Pen({0, 128, 0}));
  PreviewImage->Add(result_.EdgeRollProblemShapes, Pen(kRed, 3));
  PreviewImage->Add(result_.EdgeRollBendShapes, Pen({255, 0, 255}, 2));
}

}  // namespace letters
