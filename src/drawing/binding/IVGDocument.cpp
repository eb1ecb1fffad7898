#include "host/IVGDocument.h"

#include <algorithm>

#include "drawing/Drawing.h"
#include "drawing/binding/HostWindow.h"
#include "drawing/files/svg/SvgPlace.h"

namespace {

template <class Item>
VGList<Item> ListOf(const std::vector<ShapeId>& ids) {
  return VGList<Item>({ids.begin(), ids.end()});
}

int IndexIn(const std::vector<ShapeId>& siblings, ShapeId id) {
  return static_cast<int>(std::find(siblings.begin(), siblings.end(), id) - siblings.begin()) + 1;
}

}  // namespace

HostWindow& TheHostWindow() {
  static HostWindow window;
  return window;
}

std::string IVGLayer::Name() const { return OpenDrawing().State(id_).name; }

int IVGLayer::Index() const {
  return IndexIn(OpenDrawing().FrontToBack(OpenDrawing().Links(id_).parent), id_);
}

IVGPage IVGLayer::Page() const { return IVGPage(OpenDrawing().PageOf(id_)); }

void IVGLayer::Activate() const { OpenDrawing().Activate(id_); }

IVGShapeRange IVGLayer::Shapes() const { return IVGShapeRange(OpenDrawing().FrontToBack(id_)); }

void IVGLayer::MoveTo(const IVGLayer& other) const {
  const Operation operation("MoveLayer");
  Drawing& drawing = OpenDrawing();
  const IVGPage from = Page();
  const ObjectLinks target = drawing.Links(other.id_);
  if (other == *this) return;
  // The active layer must stay the same, also where it is only active because it lies in front.
  drawing.Activate(drawing.ActiveLayer());
  if (target.inFront == kNoShape) {
    drawing.MoveInto(id_, target.parent);
  } else {
    drawing.PlaceBehind(id_, target.inFront);
  }
  if (from.Layers().Count() == 0) from.EnsureLayer("Layer 1");
}

int IVGPage::Index() const {
  const Drawing& drawing = OpenDrawing();
  drawing.State(id_);
  return IndexIn(drawing.Children(drawing.Root()), id_);
}

TRectDbl IVGPage::Box() const { return FromMillimetres(OpenDrawing().State(id_).page); }

VGList<IVGLayer> IVGPage::Layers() const {
  return ListOf<IVGLayer>(OpenDrawing().FrontToBack(id_));
}

IVGLayer IVGPage::EnsureLayer(std::string_view name) const {
  Operation operation("EnsureLayer");
  for (const IVGLayer& layer : Layers()) {
    if (layer.Name() == name) return layer;
  }
  ObjectState layer;
  layer.kind = ObjectKind::kLayer;
  layer.name = name;
  return IVGLayer(OpenDrawing().Add(std::move(layer), id_));
}

IVGShapeRange IVGPage::SelectableShapes() const {
  return IVGShapeRange(OpenDrawing().Selectable(id_));
}

void IVGPage::Activate() const { OpenDrawing().Activate(id_); }

std::string IVGPage::Name() const { return OpenDrawing().State(id_).name; }

void IVGPage::SetName(std::string_view name) const {
  const Operation operation("SetPageName");
  if (Name() != name) OpenDrawing().Change(id_).name = name;
}

void IVGPage::Delete() const {
  const Operation operation("DeletePage");
  const ObjectLinks& links = OpenDrawing().Links(id_);
  if (links.behind == kNoShape && links.inFront == kNoShape) {
    throw HostError("The only page can't be deleted.");
  }
  OpenDrawing().Remove(id_);
}

ShapeId IVGDocument::Id() const { return OpenDrawing().Root(); }

VGUnit IVGDocument::Unit() const { return OpenDrawing().unit; }
void IVGDocument::SetUnit(VGUnit unit) const { OpenDrawing().unit = unit; }

VGReferencePoint IVGDocument::ReferencePoint() const { return OpenDrawing().referencePoint; }
void IVGDocument::SetReferencePoint(VGReferencePoint point) const {
  OpenDrawing().referencePoint = point;
}

VGUnit IVGDocument::RulerUnit() const { return OpenDrawing().rulerUnit; }
double IVGDocument::Scale() const { return OpenDrawing().scale; }
std::string IVGDocument::FileName() const { return OpenDrawing().file.Path().filename().string(); }

void IVGDocument::BeginUndoGroup(std::string_view name) const { OpenDrawing().BeginGroup(name); }
void IVGDocument::EndUndoGroup() const { OpenDrawing().EndGroup(); }
void IVGDocument::CancelUndoGroup() const { OpenDrawing().CancelGroup(); }
void IVGDocument::Undo(int steps) const { OpenDrawing().Undo(steps); }
std::uint64_t IVGDocument::NewestStep() const { return OpenDrawing().NewestStep(); }
std::uint64_t IVGDocument::StepJustMade() const { return OpenDrawing().StepJustMade(); }

IVGShapeRange IVGDocument::Selection() const {
  return IVGShapeRange(OpenDrawing().SelectionOnPage());
}

IVGShapeRange IVGDocument::SelectionOnAllPages() const {
  return IVGShapeRange(OpenDrawing().Selection());
}

void IVGDocument::ClearSelection() const { IVGShapeRange().Select(); }

IVGShapeRange IVGDocument::SelectableShapes() const {
  IVGShapeRange shapes;
  for (const IVGPage& page : Pages()) shapes.Add(page.SelectableShapes());
  return shapes;
}

VGList<IVGPage> IVGDocument::Pages() const {
  const Drawing& drawing = OpenDrawing();
  return ListOf<IVGPage>(drawing.Children(drawing.Root()));
}

IVGPage IVGDocument::ActivePage() const { return IVGPage(OpenDrawing().ActivePage()); }
IVGLayer IVGDocument::ActiveLayer() const { return IVGLayer(OpenDrawing().ActiveLayer()); }

IVGPage IVGDocument::InsertPage(const IVGPage& after, double width, double height) const {
  const Operation operation("InsertPage");
  Drawing& drawing = OpenDrawing();
  const TNodeSimple size = ToMillimetres({width, height});
  if (!IsPageSide(size.X) || !IsPageSide(size.Y)) throw HostError("A page can't have this size.");
  const ShapeId next = drawing.Links(after.Id()).inFront;
  const ShapeId page = drawing.AddPage({0, size.Y, size.X, 0});
  if (next != kNoShape) drawing.PlaceBehind(page, next);
  return IVGPage(page);
}

std::vector<VGGuideline> IVGDocument::Guidelines() const {
  std::vector<VGGuideline> guidelines = OpenDrawing().State(Id()).guidelines;
  for (VGGuideline& guideline : guidelines)
    guideline.position = FromMillimetres(guideline.position);
  return guidelines;
}

namespace {

template <class Event>
std::optional<Event> NextEvent(std::deque<std::optional<Event>>& laidDown,
                               const std::function<std::optional<Event>()>& askUser) {
  std::optional<Event> event;
  if (!laidDown.empty()) {
    event = laidDown.front();
    laidDown.pop_front();
  } else if (askUser) {
    event = askUser();
  }
  if (event) event = FromMillimetres(*event);
  return event;
}

}  // namespace

std::optional<TNodeSimple> IVGDocument::WaitForClick() const {
  return NextEvent(TheHostWindow().clicks, TheHostWindow().hooks.waitForClick);
}

std::optional<TRectDbl> IVGDocument::WaitForDrag() const {
  return NextEvent(TheHostWindow().drags, TheHostWindow().hooks.waitForDrag);
}

std::optional<IVGDocument> IVGApplication::ActiveDocument() const {
  if (!FindDrawing()) return std::nullopt;
  return IVGDocument();
}

bool IVGApplication::Optimization() const { return TheHostWindow().optimization; }

void IVGApplication::SetOptimization(bool on) const { TheHostWindow().optimization = on; }

void IVGApplication::Redraw() const {
  HostWindow& window = TheHostWindow();
  if (window.hooks.redraw) window.hooks.redraw();
}

// Without a window, the active page counts as visible.
TRectDbl IVGApplication::VisibleArea() const {
  const auto& ask = TheHostWindow().hooks.visibleArea;
  return ask ? FromMillimetres(ask()) : IVGDocument().ActivePage().Box();
}

std::vector<VGPageSize> IVGApplication::PageSizes() const {
  return {{"A0", 841, 1189},        {"A1", 594, 841},         {"A2", 420, 594},
          {"A3", 297, 420},         {"A4", 210, 297},         {"A5", 148, 210},
          {"A6", 105, 148},         {"SRA3", 320, 450},       {"B1", 707, 1000},
          {"B2", 500, 707},         {"B3", 353, 500},         {"B4", 250, 353},
          {"B5", 176, 250},         {"Letter", 215.9, 279.4}, {"Legal", 215.9, 355.6},
          {"Tabloid", 279.4, 431.8}};
}

std::optional<IVGApplication> HostApplication() {
  if (TheHostWindow().refusesConnection) return std::nullopt;
  return IVGApplication();
}

IVGDocument ActiveDocument() {
  OpenDrawing();
  return {};
}
