#include "host/IVGDocument.h"

#include <algorithm>

#include "base/SafeFile.h"
#include "drawing/Drawing.h"
#include "drawing/binding/HostWindow.h"
#include "drawing/files/Files.h"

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

void IVGLayer::Activate() const { OpenDrawing().Activate(id_); }

IVGShapeRange IVGLayer::Shapes() const { return IVGShapeRange(OpenDrawing().FrontToBack(id_)); }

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

void IVGPage::Activate() const { OpenDrawing().Activate(id_); }

ShapeId IVGDocument::Id() const { return OpenDrawing().Root(); }

VGUnit IVGDocument::Unit() const { return OpenDrawing().unit; }
void IVGDocument::SetUnit(VGUnit unit) const { OpenDrawing().unit = unit; }

VGReferencePoint IVGDocument::ReferencePoint() const { return OpenDrawing().referencePoint; }
void IVGDocument::SetReferencePoint(VGReferencePoint point) const {
  OpenDrawing().referencePoint = point;
}

VGUnit IVGDocument::RulerUnit() const { return OpenDrawing().rulerUnit; }
double IVGDocument::Scale() const { return OpenDrawing().scale; }
std::string IVGDocument::FileName() const { return OpenDrawing().fileName; }

void IVGDocument::BeginUndoGroup(std::string_view name) const { OpenDrawing().BeginGroup(name); }
void IVGDocument::EndUndoGroup() const { OpenDrawing().EndGroup(); }
void IVGDocument::CancelUndoGroup() const { OpenDrawing().CancelGroup(); }
void IVGDocument::Undo(int steps) const { OpenDrawing().Undo(steps); }
std::uint64_t IVGDocument::NewestStep() const { return OpenDrawing().NewestStep(); }
std::uint64_t IVGDocument::StepJustMade() const { return OpenDrawing().StepJustMade(); }

IVGShapeRange IVGDocument::Selection() const { return IVGShapeRange(OpenDrawing().Selection()); }
void IVGDocument::ClearSelection() const { IVGShapeRange().Select(); }

IVGShapeRange IVGDocument::SelectableShapes() const {
  IVGShapeRange shapes;
  for (const IVGPage& page : Pages()) {
    shapes.Add(IVGShapeRange(OpenDrawing().Selectable(page.Id())));
  }
  return shapes;
}

VGList<IVGPage> IVGDocument::Pages() const {
  const Drawing& drawing = OpenDrawing();
  return ListOf<IVGPage>(drawing.Children(drawing.Root()));
}

IVGPage IVGDocument::ActivePage() const { return IVGPage(OpenDrawing().ActivePage()); }
IVGLayer IVGDocument::ActiveLayer() const { return IVGLayer(OpenDrawing().ActiveLayer()); }

// The curves among the selected shapes, whatever groups they are in.
void IVGDocument::ExportSelection(const std::filesystem::path& file, VGFilter filter) const {
  Operation::Count("ExportSelection");
  if (filter != VGFilter::Cmx) throw HostError("The selection can only be written as CMX.");
  const Drawing& drawing = OpenDrawing();
  std::vector<ShapeId> curves;
  for (const ShapeId shape : drawing.Outermost(drawing.Selection())) {
    for (const ShapeId id : drawing.WithMembers(shape)) {
      if (drawing.State(id).type == VGShapeType::Curve) curves.push_back(id);
    }
  }
  std::vector<ShapeId> ordered;
  for (const std::size_t i : drawing.BackToFront(curves)) ordered.push_back(curves[i]);
  try {
    WriteFileSafely(file, WriteCmx(drawing, ordered));
  } catch (const std::runtime_error& error) {
    throw HostError(error.what());
  }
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
  ++window.redraws;
  if (window.hooks.redraw) window.hooks.redraw();
}

std::optional<IVGApplication> HostApplication() {
  if (TheHostWindow().refusesConnection) return std::nullopt;
  return IVGApplication();
}

IVGDocument ActiveDocument() {
  OpenDrawing();
  return {};
}
