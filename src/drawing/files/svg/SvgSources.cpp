// The part of SvgShapes that reads what doesn't become a curve: rectangles, ellipses, pictures,
// texts.
#include <QByteArray>
#include <QRect>
#include <algorithm>
#include <cmath>
#include <utility>

#include "curves/CurveEdit.h"
#include "curves/PathBuilder.h"
#include "drawing/Outlines.h"
#include "drawing/Pictures.h"
#include "drawing/files/svg/SvgPath.h"
#include "drawing/files/svg/SvgPlace.h"
#include "drawing/files/svg/SvgShapes.h"
#include "drawing/files/svg/SvgText.h"

namespace {

// An outline that was moved differs by rounding from the one that its source gives, so the file
// keeps it too. Its points are taken only if they differ by no more than that.
void TakeExactPoints(CurveData& curve, std::string_view data) {
  if (data.empty()) return;
  PathBuilder builder({}, /*exact=*/true);
  ReadPathData(data, builder);
  const CurveData exact = builder.Take();
  const auto isSame = [](const CurvePath& a, const CurvePath& b) {
    constexpr double kRounding = 1e-6;  // mm
    return std::equal(a.nodes.begin(), a.nodes.end(), b.nodes.begin(), b.nodes.end(),
                      [](const CurveNode& p, const CurveNode& q) {
                        return Distance(p.position, q.position) < kRounding &&
                               Distance(p.in, q.in) < kRounding &&
                               Distance(p.out, q.out) < kRounding;
                      });
  };
  if (!std::equal(curve.paths.begin(), curve.paths.end(), exact.paths.begin(), exact.paths.end(),
                  isSame)) {
    return;
  }
  for (std::size_t i = 0; i < curve.paths.size(); ++i) {
    for (std::size_t j = 0; j < curve.paths[i].nodes.size(); ++j) {
      CurveNode& node = curve.paths[i].nodes[j];
      const CurveNode& old = exact.paths[i].nodes[j];
      node.position = old.position;
      node.in = old.in;
      node.out = old.out;
    }
  }
}

// Counting it from the top of the page has rounded the place of a shape, so the file keeps it too.
void TakeExactPlace(Affine& place, std::string_view note) {
  NumberScanner scanner(note);
  const std::optional<double> x = scanner.Next(), y = scanner.Next();
  constexpr double kRounding = 1e-6;  // mm
  if (!x || !y || Distance({*x, *y}, {place.e, place.f}) > kRounding) return;
  place.e = *x;
  place.f = *y;
}

constexpr std::size_t kLongestText = 50'000;  // in bytes, of other programs

std::string PictureBytes(std::string_view link) {
  const std::size_t comma = link.find(',');
  if (!link.starts_with("data:") || comma == link.npos) return {};
  const std::string_view data = link.substr(comma + 1);
  QByteArray bytes = QByteArray::fromRawData(data.data(), static_cast<qsizetype>(data.size()));
  if (bytes.contains('%')) bytes = QByteArray::fromPercentEncoding(bytes);
  if (link.substr(0, comma).ends_with("base64")) bytes = QByteArray::fromBase64(bytes);
  return bytes.toStdString();
}

QRect SeenPixels(const Affine& place, QSizeF window, QSize picture) {
  QRect seen = QRectF(-place.e / place.a, -place.f / place.d, window.width() / place.a,
                      window.height() / place.d)
                   .toRect();
  // A narrow strip has at least one pixel, and that lies within the picture.
  seen.setSize(seen.size().expandedTo({1, 1}));
  seen.moveTo(std::min(seen.x(), picture.width() - 1), std::min(seen.y(), picture.height() - 1));
  return seen;
}

}  // namespace

double SvgShapes::Item::Length(const char* name, double whole) const {
  return UserUnitsOf(element.Get(name), whole, scope.style.fontSize).value_or(0);
}

// Maps a source, in millimetres from its lower left corner, into a box of the given height in user
// units.
Affine SvgShapes::Item::FromLowerLeft(double x, double y, double height) const {
  const double size = 1 / unit;
  if (down) return {size, 0, 0, -size, x, y + height};
  return {size, 0, 0, size, x, y};
}

SvgShapes::Rectangle SvgShapes::RectangleOf(const Item& item) {
  const SvgScope& scope = item.scope;
  Rectangle is{item.Length("x", scope.width), item.Length("y", scope.height),
               item.Length("width", scope.width), item.Length("height", scope.height)};
  if (!(is.width >= 0 && is.height >= 0)) return {};
  const std::optional<double> rx = UserUnitsOf(item.element.Get("rx"), scope.width);
  const std::optional<double> ry = UserUnitsOf(item.element.Get("ry"), scope.height);
  is.rx = std::clamp(rx.value_or(ry.value_or(0)), 0.0, is.width / 2);
  is.ry = std::clamp(ry.value_or(rx.value_or(0)), 0.0, is.height / 2);
  return is;
}

void SvgShapes::AddRectangle(const Rectangle& is, PathBuilder& path) {
  const double right = is.x + is.width, bottom = is.y + is.height;
  const auto corner = [&](TNodeSimple from, TNodeSimple to) {
    path.LineTo(from);
    path.ArcTo(is.rx, is.ry, 0, false, true, to);
  };
  path.MoveTo({is.x + is.rx, is.y});
  corner({right - is.rx, is.y}, {right, is.y + is.ry});
  corner({right, bottom - is.ry}, {right - is.rx, bottom});
  corner({is.x + is.rx, bottom}, {is.x, bottom - is.ry});
  corner({is.x, is.y + is.ry}, {is.x + is.rx, is.y});
  path.Close();
}

ShapeId SvgShapes::ReadRectangle(const Item& item) {
  if (!PathDataOf(item.element).empty()) return ReadOutline(item);
  const Rectangle is = RectangleOf(item);
  if (!(is.width + is.height > 0)) return kNoShape;
  if (!item.scope.own && (is.width == 0 || is.height == 0)) return kNoShape;  // SVG hides these
  if (std::abs(is.rx - is.ry) >= 1e-6 * (is.width + is.height)) return ReadOutline(item);
  return AddShape(item, VGShapeType::Rectangle,
                  std::make_shared<ShapeSource>(RectangleSource{
                      is.width * item.unit, is.height * item.unit, is.rx * item.unit}),
                  item.FromLowerLeft(is.x, is.y, is.height));
}

SvgShapes::Ellipse SvgShapes::EllipseOf(const Item& item) {
  const SvgScope& scope = item.scope;
  const double r = item.Length("r", scope.Diagonal());
  double rx = UserUnitsOf(item.element.Get("rx"), scope.width).value_or(r);
  double ry = UserUnitsOf(item.element.Get("ry"), scope.height).value_or(r);
  if (item.element.name == "ellipse" && rx == 0) rx = ry;
  if (item.element.name == "ellipse" && ry == 0) ry = rx;
  return {item.Length("cx", scope.width), item.Length("cy", scope.height), rx, ry};
}

void SvgShapes::AddEllipse(const Ellipse& is, PathBuilder& path) {
  path.MoveTo({is.x + is.rx, is.y});
  path.ArcTo(is.rx, is.ry, 0, false, true, {is.x - is.rx, is.y});
  path.ArcTo(is.rx, is.ry, 0, false, true, {is.x + is.rx, is.y});
  path.Close();
}

ShapeId SvgShapes::ReadEllipse(const Item& item) {
  if (!PathDataOf(item.element).empty()) return ReadOutline(item);
  const Ellipse is = EllipseOf(item);
  if (!(is.rx > 0 && is.ry > 0)) return kNoShape;
  return AddShape(
      item, VGShapeType::Ellipse,
      std::make_shared<ShapeSource>(EllipseSource{is.rx * item.unit, is.ry * item.unit}),
      item.FromLowerLeft(is.x, is.y, 0));
}

// Its size is not known yet. Elements that name the same file share it.
std::shared_ptr<ShapeSource> SvgShapes::PictureIn(const XmlNode& element) {
  const std::string_view link = ReferenceOf(element);
  const std::filesystem::path file =
      folder_.empty() || link.starts_with("data:")
          ? std::filesystem::path()
          : FindLinkedPicture(link, element.Get("sodipodi:absref"), folder_);
  if (file.empty()) return std::make_shared<ShapeSource>(PictureSource{PictureBytes(link)});
  std::shared_ptr<ShapeSource>& linked = linkedPictures_[file];
  if (!linked) {
    linked =
        std::make_shared<ShapeSource>(PictureSource{ReadLinkedPicture(file, roomForPictures_)});
  }
  return linked;
}

// Many frames may show the same part of a linked photo.
std::shared_ptr<ShapeSource> SvgShapes::PartOf(const std::shared_ptr<ShapeSource>& picture,
                                               const QRect& pixels) {
  std::shared_ptr<ShapeSource>& part =
      pictureParts_[{picture, {pixels.x(), pixels.y(), pixels.width(), pixels.height()}}];
  if (!part) {
    const std::string& bytes = std::get<PictureSource>(*picture).bytes;
    part = std::make_shared<ShapeSource>(PictureSource{PackedPart(bytes, pixels)});
  }
  return part;
}

const SvgShapes::Picture& SvgShapes::PictureOf(const Item& item) {
  const auto [found, isNew] = pictures_.try_emplace(&item.element);
  Picture& picture = found->second;
  if (!isNew) return picture;
  std::shared_ptr<ShapeSource> shared = PictureIn(item.element);
  const std::string& bytes = std::get<PictureSource>(*shared).bytes;
  const std::optional<PictureSize> size = SizeOfPicture(bytes);
  if (!size) {
    const std::string_view link = ReferenceOf(item.element);
    const bool isElsewhere = !link.empty() && !link.starts_with("data:");
    leftOut_.Add(isElsewhere ? "pictures in other files that are missing or of unknown kinds"
                             : "pictures of unknown kinds");
    return picture;
  }
  const SvgScope& scope = item.scope;
  picture.x = item.Length("x", scope.width);
  picture.y = item.Length("y", scope.height);
  picture.width = UserUnitsOf(item.element.Get("width"), scope.width).value_or(size->width);
  picture.height = UserUnitsOf(item.element.Get("height"), scope.height).value_or(size->height);
  if (!(picture.width > 0 && picture.height > 0)) return picture;
  const std::string_view fit = item.element.Get("preserveAspectRatio");
  const QSizeF pixels(size->width, size->height);
  const Affine place =
      FitToWindow({picture.width, picture.height}, {pixels.width(), pixels.height()}, fit);
  std::optional<QRect> seen;
  if (IsCutOff(fit) && std::isfinite(place.a)) {
    seen = SeenPixels(place, {picture.width, picture.height}, pixels.toSize());
  }
  const bool isCut = seen && seen->size() != pixels.toSize();
  if (!FitsIntoMemory(bytes, /*halved=*/!isCut && IsForAllPrograms(bytes))) {
    leftOut_.Add("pictures too large for this computer's memory");
    seen.reset();  // It is shown whole.
  }
  if (seen) {
    if (isCut) shared = PartOf(shared, *seen);
  } else {
    picture.x += place.e;
    picture.y += place.f;
    picture.width = place.a * pixels.width();
    picture.height = place.d * pixels.height();
  }
  auto& source = std::get<PictureSource>(*shared);
  if (source.width == 0) {
    source.width = picture.width * item.unit;
    source.height = picture.height * item.unit;
  }
  picture.source = shared;
  return picture;
}

ShapeId SvgShapes::ReadPicture(const Item& item) {
  if (!(item.unit > 0)) return kNoShape;  // The first copy that is seen gives the photo its size.
  const Picture& picture = PictureOf(item);
  if (!picture.source) return kNoShape;
  const auto& source = std::get<PictureSource>(*picture.source);
  return AddShape(item, VGShapeType::Bitmap, picture.source,
                  {picture.width / source.width, 0, 0, -picture.height / source.height, picture.x,
                   picture.y + picture.height});
}

// Returns the number of bytes of text inside the element, at least one.
std::size_t SvgShapes::MeasureText(const XmlNode& element, bool copied) {
  std::size_t bytes = element.text.size();
  for (const XmlNode* child = element.firstChild; child; child = child->next) {
    if (copied) SpendOnCopy(*child);
    bytes += MeasureText(*child, copied);
  }
  return std::max<std::size_t>(bytes, 1);
}

// The same for all texts inside the element that are shown, which very long ones are not.
std::size_t SvgShapes::MeasureTexts(const XmlNode& element) {
  if (!IsShape(element) || styles_.StyleOf(element, {})[SvgProperty::kDisplay] == "none") return 0;
  std::size_t bytes = 0;
  if (element.name == "text") {
    bytes = MeasureText(element, /*copied=*/false);
    return bytes > kLongestText ? 0 : bytes;
  }
  for (const XmlNode* child = element.firstChild; child; child = child->next) {
    bytes += MeasureTexts(*child);
  }
  return bytes;
}

// Returns what a text runs along, in its user units, or nothing when it can't do that.
std::optional<CurveData> SvgShapes::TrackOf(const XmlNode& element, const SvgScope& text) {
  constexpr std::string_view kKinds[] = {"path", "rect",    "circle",  "ellipse",
                                         "line", "polygon", "polyline"};
  if (std::ranges::count(kKinds, element.name) == 0) return {};
  SpendOnCopy(element);
  PathBuilder path(ReadTransform(element.Get("transform")));
  AddOutline({element, text, 1, true}, path);
  return path.Take();
}

ShapeId SvgShapes::ReadText(const Item& item) {
  // The outlines of more would take minutes, and gigabytes.
  constexpr std::size_t kMostText = 2'000'000;
  if (!IsSaved() && !std::exchange(areTextsMeasured_, true) &&
      MeasureTexts(RootOf(item.element)) > kMostText)
    throw HostError("The file holds too much text to be opened: split it into several files.");
  const std::size_t letters = MeasureText(item.element, item.scope.copied);
  if (letters > kLongestText && !IsSaved()) {
    leftOut_.Add("very long texts");
    return kNoShape;
  }
  // In nodes. While the outlines of a text are made, its letters take more.
  constexpr std::size_t kLetter = 5, kLetterAtWork = 100, kShape = 20;
  RequireRoomForText(letters * kLetterAtWork);
  // Another program may have copied our labels since, so each of them brings an allowance.
  constexpr std::size_t kLabel = 2000;
  if (item.scope.own && !item.scope.copied) allowed_ += kLabel;
  SpendOnText(item.scope, letters * kLetter);
  const auto track = [&](const XmlNode& element) { return TrackOf(element, item.scope); };
  // Another program may have added texts to ours, or put one of them on a path.
  const XmlNode* const content = item.element.firstChild;
  const bool isOurs = item.scope.own && !item.element.Get("data-points").empty() &&
                      !(content && content->name == "textPath");
  const SvgTextContext context{styles_,           names_,   leftOut_, track, item.scope.width,
                               item.scope.height, program_, isOurs};
  std::vector<SvgTextPiece> pieces = ReadSvgText(item.element, item.scope.style, context);
  if (!item.scope.copied) SpendOnText(item.scope, pieces.size() * kShape);
  if (!isOurs || pieces.size() > 1) {
    std::erase_if(pieces, [](const SvgTextPiece& piece) {
      return piece.text.find_first_not_of(" \r") == piece.text.npos;
    });
  }
  return AddParts(item, pieces, [&](Item part, const SvgTextPiece& piece) {
    part.scope.style = piece.style;
    part.scope.style.Set(SvgProperty::kVectorEffect, item.scope.style[SvgProperty::kVectorEffect]);
    TextSource source = TextSourceOf(piece, item.unit);
    const double points = UserUnitsOf(item.element.Get("data-points")).value_or(0);
    if (std::abs(points - source.points) < 1e-9 * points) source.points = points;
    // Older versions, which wrote no note, showed a text without a font in another one. Cut lines
    // may lie round it since.
    const bool isOlder = isOurs && item.element.Get("data-font").empty();
    if (isOlder && source.font.empty()) source.font = FirstFont();
    fonts_.Check(source, isOurs);
    if (piece.look) return AddLook(part, piece);
    return AddShape(part, VGShapeType::Text, std::make_shared<ShapeSource>(std::move(source)),
                    PlaceOf(piece, item.unit));
  });
}

// Letters that would look otherwise without their neighbours become a curve, which is named by
// them.
ShapeId SvgShapes::AddLook(const Item& item, const SvgTextPiece& piece) {
  const double points = TextSourceOf(piece, item.unit).points;
  CurveData outline =
      Mapped(OutlineOfLetters(*piece.look, points), item.scope.map * PlaceOf(piece, item.unit));
  if (!IsInReach(outline)) return kNoShape;
  ObjectState state;
  state.curve = std::make_shared<CurveData>(std::move(outline));
  const ShapeId shape = Add(item, std::move(state));
  if (shape != kNoShape && drawing_.State(shape).name.empty())
    drawing_.Change(shape).name = piece.text;
  return shape;
}

ShapeId SvgShapes::AddShape(const Item& item, VGShapeType type,
                            std::shared_ptr<const ShapeSource> source, const Affine& fromSource) {
  ObjectState state;
  state.type = type;
  state.place = item.scope.map * fromSource;
  TakeExactPlace(state.place, item.Named().Get("data-place"));
  CurveData outline = Mapped(OutlineOf(*source), state.place);
  // A text of blanks has no outline.
  if (!IsInReach(outline) || !IsWithinReach({state.place.e, state.place.f})) return kNoShape;
  state.source = std::move(source);
  TakeExactPoints(outline, item.Named().Get("data-outline"));
  state.curve = std::make_shared<CurveData>(std::move(outline));
  return Add(item, std::move(state));
}
