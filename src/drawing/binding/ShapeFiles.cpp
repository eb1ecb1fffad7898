// Shapes that come from files, and shapes that become files or pictures.
#include <QImage>
#include <cmath>

#include "base/SafeFile.h"
#include "base/Units.h"
#include "drawing/Pictures.h"
#include "drawing/binding/NewShapes.h"
#include "drawing/files/Files.h"
#include "host/IVGDocument.h"

namespace {

// Files report their failures as std::runtime_error, but tools expect HostError of the drawing.
template <class Work>
auto WithHostErrors(const Work& work) {
  try {
    return work();
  } catch (const std::runtime_error& error) {
    throw HostError(error.what());
  }
}

ObjectState PictureShape(PictureSource picture, TNodeSimple lowerLeft) {
  ObjectState shape =
      ShapeFrom(VGShapeType::Bitmap, std::move(picture), {1, 0, 0, 1, lowerLeft.X, lowerLeft.Y});
  shape.outline.type = VGOutlineType::None;
  return shape;
}

ShapeId AddPicture(std::string bytes, ShapeId layer) {
  const std::optional<PictureSize> size = SizeOfPicture(bytes);
  if (!size || !FitsIntoMemory(bytes, /*halved=*/IsForAllPrograms(bytes))) {
    throw HostError("The picture is damaged or too large.");
  }
  const PixelSize pixel = PixelSizeOf(bytes);
  // Codes come as BMP, by the thousand. A photo takes seconds, so it is packed when it is saved.
  constexpr std::int64_t kLargestCode = 3'000'000;
  const bool isCode = MediaTypeOf(bytes) == "image/bmp" && size->Pixels() <= kLargestCode;
  if (isCode) bytes = PackedForAllPrograms(bytes);  // A damaged one stays as it is.
  if (isCode ? MediaTypeOf(bytes) == "image/bmp"
             : ReadPicture(bytes, LeastHalvings(bytes)).isNull()) {
    throw HostError("The picture is damaged.");
  }
  ObjectState shape =
      PictureShape({std::move(bytes), size->width * pixel.width, size->height * pixel.height}, {});
  return AddToLayer(std::move(shape), layer).Id();
}

ShapeId AddFirstPage(const Drawing& from, ShapeId layer) {
  Drawing& drawing = OpenDrawing();
  ObjectState state;
  state.type = VGShapeType::Group;
  const ShapeId group = AddToLayer(std::move(state), layer).Id();
  for (const ShapeId fromLayer : from.Children(from.Children(from.Root()).front())) {
    if (!from.State(fromLayer).visible) continue;
    for (const ShapeId shape : from.Children(fromLayer)) drawing.AddCopy(from, shape, group);
  }
  if (drawing.Links(group).front == kNoShape) throw HostError("The file holds no shapes.");
  return group;
}

// A straight line has a box without an area, which no pixels can cover.
TRectDbl AtLeast(TRectDbl box, double side) {
  const double across = std::max(side - box.Width(), 0.0) / 2;
  const double up = std::max(side - box.Height(), 0.0) / 2;
  return {box.Left - across, box.Top + up, box.Right + across, box.Bottom - up};
}

std::vector<ShapeId> InPaintingOrder(const Drawing& drawing, const std::vector<ShapeId>& shapes) {
  std::vector<ShapeId> ordered;
  for (const std::size_t i : drawing.BackToFront(shapes)) ordered.push_back(shapes[i]);
  return ordered;
}

// Only the curves among the shapes are written, whatever groups they are in.
std::string CmxOf(const Drawing& drawing, const std::vector<ShapeId>& shapes) {
  std::vector<ShapeId> curves;
  for (const ShapeId shape : shapes) {
    for (const ShapeId id : drawing.WithMembers(shape)) {
      if (drawing.State(id).type == VGShapeType::Curve) curves.push_back(id);
    }
  }
  return WriteCmx(drawing, InPaintingOrder(drawing, curves));
}

std::string BmpOf(const Drawing& drawing, const std::vector<ShapeId>& shapes, int width,
                  int height) {
  if (shapes.empty()) throw HostError("Nothing is selected.");
  TRectDbl box = TRectDbl::Empty();
  for (const ShapeId shape : shapes) box.Grow(drawing.BoxOf(shape));
  return WritePicture(drawing, InPaintingOrder(drawing, shapes), AtLeast(box, kSameNode), width,
                      height, "bmp");
}

}  // namespace

IVGShape IVGLayer::Import(const std::filesystem::path& file, std::string* leftOut) const {
  const Operation operation("Import");
  const IVGShape shape(WithHostErrors([&] {
    std::string bytes = ReadFileToOpen(file);
    if (!MediaTypeOf(bytes).empty()) return AddPicture(std::move(bytes), id_);
    const ReadDrawing read = ReadDrawingBytes(bytes, absolute(file).parent_path());
    if (leftOut) *leftOut = read.leftOut;
    return AddFirstPage(*read.drawing, id_);
  }));
  const TNodeSimple way = IVGPage(OpenDrawing().PageOf(id_)).Box().Centre() - shape.Box().Centre();
  shape.Move(way.X, way.Y);
  return shape;
}

IVGShape IVGShape::ConvertToBitmap(double dpi) const {
  const Operation operation("ConvertToBitmap");
  Drawing& drawing = OpenDrawing();
  const double pixel = kInch / std::max(1.0, dpi);
  const TRectDbl exact = drawing.BoxOf(id_);
  const TRectDbl box = exact.Width() > 0 && exact.Height() > 0 ? exact : AtLeast(exact, pixel);
  const auto pixels = [&](double side) { return std::max(1.0, std::round(side / pixel)); };
  std::string png =
      WritePicture(drawing, {&id_, 1}, box, pixels(box.Width()), pixels(box.Height()), "png");
  ObjectState state =
      PictureShape({std::move(png), box.Width(), box.Height()}, {box.Left, box.Bottom});
  state.name = Name();
  const ShapeId picture = drawing.AddBehind(std::move(state), id_);
  drawing.ReplaceInSelection({id_}, {picture});
  drawing.Remove(id_);
  return IVGShape(picture);
}

void IVGDocument::ExportSelection(const std::filesystem::path& file, VGFilter filter, int width,
                                  int height) const {
  Operation::Count("ExportSelection");
  const Drawing& drawing = OpenDrawing();
  const std::vector<ShapeId> shapes = drawing.Outermost(drawing.SelectionOnPage());
  WithHostErrors([&] {
    WriteFileSafely(
        file,
        filter == VGFilter::Cmx ? CmxOf(drawing, shapes) : BmpOf(drawing, shapes, width, height),
        /*keep=*/false);
  });
}
