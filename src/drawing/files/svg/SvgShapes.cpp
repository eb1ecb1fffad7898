#include "drawing/files/svg/SvgShapes.h"

#include <QByteArray>
#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

#include "base/Utf8.h"
#include "curves/CurveEdit.h"
#include "curves/PathBuilder.h"
#include "curves/Winding.h"
#include "drawing/Outlines.h"
#include "drawing/Pictures.h"
#include "drawing/files/svg/SvgNotes.h"
#include "drawing/files/svg/SvgPath.h"
#include "drawing/files/svg/SvgPlace.h"
#include "drawing/files/svg/SvgText.h"

namespace {

Affine Shift(double x, double y) { return {1, 0, 0, 1, x, y}; }

// One letter a node, and the first one once more at the end of a closed path.
void SetNodeTypes(CurveData& curve, std::string_view types) {
  std::size_t count = 0;
  for (const CurvePath& path : curve.paths) count += path.nodes.size() + (path.closed ? 1 : 0);
  if (count != types.size()) return;
  for (CurvePath& path : curve.paths) {
    for (CurveNode& node : path.nodes) {
      const char type = types.front();
      types.remove_prefix(1);
      if (type == 's' || type == 'a') node.type = VGNodeType::Smooth;
      if (type == 'z') node.type = VGNodeType::Symmetrical;
    }
    if (path.closed) types.remove_prefix(1);
  }
}

// The outline as it was when it was saved: moving rounds it another way than its source. It counts
// only while both are the same but for that.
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

void TakeExactWidth(const SvgScope& scope, const XmlNode& element, OutlineStyle& outline) {
  const double width = UserUnitsOf(element.Get("data-stroke-width")).value_or(0);
  if (std::abs(width - outline.width) < 1e-9 * width) outline.width = width;
  if (scope.style[SvgProperty::kVectorEffect] == "non-scaling-stroke") outline.width = 0;
}

// Some programs write "Layer_x0020_1", since an id has no blanks.
std::string WithoutEscapes(std::string_view id) {
  std::string name;
  while (!id.empty()) {
    unsigned character = 0;
    const char* end = id.data() + id.size();
    if (id.starts_with("_x")) end = std::from_chars(id.data() + 2, end, character, 16).ptr;
    const auto length = static_cast<std::size_t>(end - id.data());
    if (character >= ' ' && character < 0xD800 && length < id.size() && *end == '_') {
      AppendUtf8(name, character);
      id.remove_prefix(length + 1);
    } else {
      name += id.front();
      id.remove_prefix(1);
    }
  }
  return name;
}

std::string PictureBytes(std::string_view link) {
  const std::size_t comma = link.find(',');
  if (!link.starts_with("data:") || comma == link.npos) return {};
  const std::string_view data = link.substr(comma + 1);
  QByteArray bytes = QByteArray::fromRawData(data.data(), static_cast<qsizetype>(data.size()));
  if (bytes.contains('%')) bytes = QByteArray::fromPercentEncoding(bytes);
  if (link.substr(0, comma).ends_with("base64")) bytes = QByteArray::fromBase64(bytes);
  return bytes.toStdString();
}

}  // namespace

std::string NameOf(const XmlNode& element) {
  const std::string_view label = element.Get("inkscape:label");
  return label.empty() ? WithoutEscapes(element.Get("id")) : std::string(label);
}

SvgShapes::Reader SvgShapes::ReaderOf(const XmlNode& element) {
  static const std::unordered_map<std::string_view, Reader> readers = {
      {"a", &SvgShapes::ReadGroup},          {"circle", &SvgShapes::ReadEllipse},
      {"ellipse", &SvgShapes::ReadEllipse},  {"g", &SvgShapes::ReadGroup},
      {"image", &SvgShapes::ReadPicture},    {"line", &SvgShapes::ReadLine},
      {"path", &SvgShapes::ReadPath},        {"polygon", &SvgShapes::ReadPolygon},
      {"polyline", &SvgShapes::ReadPolygon}, {"rect", &SvgShapes::ReadRectangle},
      {"svg", &SvgShapes::ReadWindow},       {"switch", &SvgShapes::ReadSwitch},
      {"text", &SvgShapes::ReadText},        {"use", &SvgShapes::ReadUse}};
  const auto found = readers.find(element.name);
  return found == readers.end() ? nullptr : found->second;
}

bool SvgShapes::IsShape(const XmlNode& element) { return ReaderOf(element) != nullptr; }

SvgScope SvgShapes::Inside(const XmlNode& element, const SvgScope& outer) const {
  SvgScope scope = outer;
  scope.style = styles_.StyleOf(element, outer.style);
  const std::string_view transform = element.Get("transform");
  if (!transform.empty()) scope.map = outer.map * ReadTransform(transform);
  return scope;
}

ShapeId SvgShapes::Read(const XmlNode& element, const SvgScope& outer) {
  const Reader reader = ReaderOf(element);
  if (!reader) {
    if (element.name == "foreignObject") leftOut_.Add("embedded pages");
    if (element.name == "flowRoot") leftOut_.Add("flowed text");
    return kNoShape;
  }
  const Item item{element, Inside(element, outer), ScaleOf(outer.map), Determinant(outer.map) < 0};
  const SvgStyle& style = item.scope.style;
  const double opacity = UserUnitsOf(style[SvgProperty::kOpacity], 1).value_or(1);
  if (style[SvgProperty::kDisplay] == "none" || opacity <= 0) return kNoShape;
  if (opacity < 1 && element.Get("data-transparency").empty()) leftOut_.Add("transparency");
  const auto isSet = [&](SvgProperty property) {
    return !style[property].empty() && style[property] != "none";
  };
  if (isSet(SvgProperty::kClipPath) && element.Get("data-holds").empty()) leftOut_.Add("clips");
  if (isSet(SvgProperty::kMask)) leftOut_.Add("masks");
  if (isSet(SvgProperty::kFilter)) leftOut_.Add("filters");

  if (depth_ >= kDeepestGroups) throw HostError("The file is nested too deep to be opened.");
  constexpr std::size_t kElement = 5;  // costs as much as that many nodes
  if (item.scope.copied) Spend(kElement);
  ++depth_;
  const ShapeId shape = (this->*reader)(item);
  --depth_;
  return item.scope.own && shape != kNoShape ? ApplyNotes(drawing_, element, shape) : shape;
}

// Copies of copies can grow beyond every memory, however short the file is.
void SvgShapes::Spend(std::size_t amount) {
  constexpr std::size_t kMost = 3'000'000;
  spent_ += amount;
  if (spent_ > kMost) throw HostError("The file repeats its parts too often to be opened.");
}

// Groups.

Holder SvgShapes::GroupFor(const Item& item) const {
  Holder group;
  group.outer = item.scope.holder;
  group.state.type = VGShapeType::Group;
  Describe(item, group.state);
  return group;
}

// Several parts become a group of nameless shapes.
template <class Part, class AddPart>
ShapeId SvgShapes::AddParts(const Item& item, std::vector<Part>& parts, const AddPart& add) {
  if (parts.size() == 1) return add(item, parts[0]);
  static const XmlNode kNameless;
  Holder group = GroupFor(item);
  Item member = item;
  member.scope.holder = &group;
  member.scope.instance = &kNameless;
  for (Part& part : parts) add(member, part);
  return group.id;
}

ShapeId SvgShapes::ReadGroup(const Item& item) {
  Holder group = GroupFor(item);
  SvgScope scope = item.scope;
  scope.holder = &group;
  scope.instance = nullptr;
  for (const XmlNode* child = item.element.firstChild; child; child = child->next) {
    Read(*child, scope);
  }
  return group.id;
}

// Shows the first child that asks for nothing special.
ShapeId SvgShapes::ReadSwitch(const Item& item) {
  for (const XmlNode* child = item.element.firstChild; child; child = child->next) {
    if (!IsShape(*child) || !child->Get("requiredExtensions").empty() ||
        !child->Get("systemLanguage").empty()) {
      continue;
    }
    return Read(*child, item.scope);
  }
  return kNoShape;
}

// An element with coordinates of its own. Where it is used, that place may tell its size.
ShapeId SvgShapes::ReadWindow(const Item& item) {
  const XmlNode* use = item.scope.instance;
  const auto side = [&](const char* name, double whole) {
    const std::string_view asked = use ? use->Get(name) : std::string_view();
    return UserUnitsOf(asked.empty() ? item.element.Get(name) : asked, whole).value_or(whole);
  };
  const SvgViewport view =
      ViewportOf(item.element, side("width", item.scope.width), side("height", item.scope.height));
  Item inside = item;
  inside.scope.map =
      item.scope.map *
      Shift(item.Length("x", item.scope.width), item.Length("y", item.scope.height)) * view.map;
  inside.scope.width = view.width;
  inside.scope.height = view.height;
  return ReadGroup(inside);
}

ShapeId SvgShapes::ReadUse(const Item& item) {
  const std::string_view reference = ReferenceOf(item.element);
  const XmlNode* target = names_.Find(reference);
  if (!target) {
    if (!reference.empty() && !reference.starts_with('#')) leftOut_.Add("parts of other files");
    return kNoShape;
  }
  bool holdsItself = std::find(used_.begin(), used_.end(), target) != used_.end();
  for (const XmlNode* node = &item.element; node; node = node->parent) {
    holdsItself = holdsItself || node == target;
  }
  if (holdsItself) {
    leftOut_.Add("parts that hold themselves");
    return kNoShape;
  }
  SvgScope scope = item.scope;
  scope.map =
      scope.map * Shift(item.Length("x", item.scope.width), item.Length("y", item.scope.height));
  scope.instance = &item.element;
  scope.copied = true;
  used_.push_back(target);
  const ShapeId shape = target->name == "symbol"
                            ? ReadWindow({*target, Inside(*target, scope), item.unit, item.down})
                            : Read(*target, scope);
  used_.pop_back();
  return shape;
}

// Curves.

ShapeId SvgShapes::AddCurve(const Item& item, CurveData curve) {
  if (curve.paths.empty() || !IsInReach(curve)) return kNoShape;
  const std::string_view types = item.element.Get("sodipodi:nodetypes");
  if (!types.empty()) {
    SetNodeTypes(curve, types);
  } else if (!item.scope.own) {
    for (CurvePath& path : curve.paths) FindSmoothNodes(path);
  }
  const SvgStyle& style = item.scope.style;
  std::vector<CurveData> curves;
  if (item.scope.own || style[SvgProperty::kFill] == "none" ||
      style[SvgProperty::kFillRule] == "evenodd") {
    curves.push_back(std::move(curve));
  } else {
    curves = FilledByWinding(std::move(curve), windingWork_);
  }
  return AddParts(item, curves, [&](const Item& part, CurveData& one) {
    ObjectState state;
    state.curve = std::make_shared<CurveData>(std::move(one));
    return Add(part, std::move(state));
  });
}

ShapeId SvgShapes::ReadPath(const Item& item) {
  PathBuilder path(item.scope.map, item.scope.own);
  ReadPathData(item.element.Get("d"), path);
  return AddCurve(item, path.Take());
}

ShapeId SvgShapes::ReadLine(const Item& item) {
  PathBuilder path(item.scope.map, item.scope.own);
  path.MoveTo({item.Length("x1", item.scope.width), item.Length("y1", item.scope.height)});
  path.LineTo({item.Length("x2", item.scope.width), item.Length("y2", item.scope.height)});
  Item line = item;
  line.scope.style.Set(SvgProperty::kFill, "none");
  return AddCurve(line, path.Take());
}

ShapeId SvgShapes::ReadPolygon(const Item& item) {
  PathBuilder path(item.scope.map, item.scope.own);
  NumberScanner scanner(item.element.Get("points"));
  for (bool isFirst = true;; isFirst = false) {
    const std::optional<double> x = scanner.Next(), y = scanner.Next();
    if (!x || !y) break;
    isFirst ? path.MoveTo({*x, *y}) : path.LineTo({*x, *y});
  }
  if (item.element.name == "polygon") path.Close();
  return AddCurve(item, path.Take());
}

// Shapes that stay what they are.

double SvgShapes::Item::Length(const char* name, double whole) const {
  return UserUnitsOf(element.Get(name), whole, scope.style.fontSize).value_or(0);
}

// From a source that lies on its lower left corner, in millimetres, to a place of that height in
// user units.
Affine SvgShapes::Item::FromLowerLeft(double x, double y, double height) const {
  const double size = 1 / unit;
  if (down) return {size, 0, 0, -size, x, y + height};
  return {size, 0, 0, size, x, y};
}

ShapeId SvgShapes::ReadRectangle(const Item& item) {
  const SvgScope& scope = item.scope;
  const double x = item.Length("x", scope.width), y = item.Length("y", scope.height);
  const double width = item.Length("width", scope.width);
  const double height = item.Length("height", scope.height);
  if (!(width >= 0 && height >= 0 && width + height > 0)) return kNoShape;
  if (!scope.own && (width == 0 || height == 0)) return kNoShape;  // seen by nobody

  std::optional<double> rx = UserUnitsOf(item.element.Get("rx"), scope.width);
  std::optional<double> ry = UserUnitsOf(item.element.Get("ry"), scope.height);
  if (!rx) rx = ry.value_or(0);
  if (!ry) ry = rx;
  rx = std::clamp(*rx, 0.0, width / 2);
  ry = std::clamp(*ry, 0.0, height / 2);
  if (std::abs(*rx - *ry) < 1e-6 * (width + height)) {
    return AddShape(item, VGShapeType::Rectangle,
                    std::make_shared<ShapeSource>(
                        RectangleSource{width * item.unit, height * item.unit, *rx * item.unit}),
                    item.FromLowerLeft(x, y, height));
  }
  PathBuilder path(scope.map, scope.own);
  const auto corner = [&](TNodeSimple from, TNodeSimple to) {
    path.LineTo(from);
    path.ArcTo(*rx, *ry, 0, false, true, to);
  };
  path.MoveTo({x + *rx, y});
  corner({x + width - *rx, y}, {x + width, y + *ry});
  corner({x + width, y + height - *ry}, {x + width - *rx, y + height});
  corner({x + *rx, y + height}, {x, y + height - *ry});
  corner({x, y + *ry}, {x + *rx, y});
  path.Close();
  return AddCurve(item, path.Take());
}

ShapeId SvgShapes::ReadEllipse(const Item& item) {
  const SvgScope& scope = item.scope;
  const double diagonal = std::hypot(scope.width, scope.height) / std::numbers::sqrt2;
  const double r = item.Length("r", diagonal);
  double rx = UserUnitsOf(item.element.Get("rx"), scope.width).value_or(r);
  double ry = UserUnitsOf(item.element.Get("ry"), scope.height).value_or(r);
  if (item.element.name == "ellipse" && rx == 0) rx = ry;
  if (item.element.name == "ellipse" && ry == 0) ry = rx;
  if (!(rx > 0 && ry > 0)) return kNoShape;
  return AddShape(
      item, VGShapeType::Ellipse,
      std::make_shared<ShapeSource>(EllipseSource{rx * item.unit, ry * item.unit}),
      item.FromLowerLeft(item.Length("cx", scope.width), item.Length("cy", scope.height), 0));
}

const SvgShapes::Picture& SvgShapes::PictureOf(const Item& item) {
  const auto [found, isNew] = pictures_.try_emplace(&item.element);
  Picture& picture = found->second;
  if (!isNew) return picture;
  const std::string_view link = ReferenceOf(item.element);
  std::string bytes = PictureBytes(link);
  const std::optional<PictureSize> size = SizeOfPicture(bytes);
  if (!size) {
    const bool isElsewhere = !link.empty() && !link.starts_with("data:");
    leftOut_.Add(isElsewhere ? "pictures in other files" : "pictures of unknown kinds");
    return picture;
  }
  const SvgScope& scope = item.scope;
  picture.x = item.Length("x", scope.width);
  picture.y = item.Length("y", scope.height);
  picture.width = UserUnitsOf(item.element.Get("width"), scope.width).value_or(size->width);
  picture.height = UserUnitsOf(item.element.Get("height"), scope.height).value_or(size->height);
  if (item.element.Get("preserveAspectRatio") != "none") {
    const double scale = std::min(picture.width / size->width, picture.height / size->height);
    const double width = scale * size->width, height = scale * size->height;
    picture.x += (picture.width - width) / 2;
    picture.y += (picture.height - height) / 2;
    picture.width = width;
    picture.height = height;
  }
  if (!(picture.width > 0 && picture.height > 0)) return picture;
  picture.source = std::make_shared<ShapeSource>(
      PictureSource{std::move(bytes), picture.width * item.unit, picture.height * item.unit});
  return picture;
}

ShapeId SvgShapes::ReadPicture(const Item& item) {
  const Picture& picture = PictureOf(item);
  if (!picture.source) return kNoShape;
  const auto& source = std::get<PictureSource>(*picture.source);
  return AddShape(item, VGShapeType::Bitmap, picture.source,
                  {picture.width / source.width, 0, 0, -picture.height / source.height, picture.x,
                   picture.y + picture.height});
}

ShapeId SvgShapes::ReadText(const Item& item) {
  std::vector<SvgTextPiece> pieces = ReadSvgText(item.element, item.scope.style, styles_);
  if (!item.scope.own) {
    std::erase_if(pieces, [](const SvgTextPiece& piece) {
      return piece.text.find_first_not_of(" \r") == piece.text.npos;
    });
  }
  return AddParts(item, pieces, [&](Item part, const SvgTextPiece& piece) {
    constexpr std::size_t kLongest = 50'000;
    if (piece.text.size() > kLongest) {
      leftOut_.Add("very long texts");
      return kNoShape;
    }
    part.scope.style = piece.style;
    const std::string_view spacing = piece.style[SvgProperty::kLetterSpacing];
    if (UserUnitsOf(spacing).value_or(0) != 0) leftOut_.Add("letter spacing");
    TextSource source = TextSourceOf(piece, item.unit);
    const double points = UserUnitsOf(item.element.Get("data-points")).value_or(0);
    if (std::abs(points - source.points) < 1e-9 * points) source.points = points;
    const double size = 1 / item.unit;
    return AddShape(part, VGShapeType::Text, std::make_shared<ShapeSource>(std::move(source)),
                    {size, 0, 0, -size, piece.start.X, piece.start.Y});
  });
}

ShapeId SvgShapes::AddShape(const Item& item, VGShapeType type,
                            std::shared_ptr<const ShapeSource> source, const Affine& fromSource) {
  ObjectState state;
  state.type = type;
  state.place = item.scope.map * fromSource;
  CurveData outline = Mapped(OutlineOf(*source), state.place);
  if (!IsInReach(outline)) return kNoShape;
  state.source = std::move(source);
  TakeExactPoints(outline, item.Named().Get("data-outline"));
  state.curve = std::make_shared<CurveData>(std::move(outline));
  return Add(item, std::move(state));
}

void SvgShapes::Describe(const Item& item, ObjectState& state) const {
  const XmlNode& element = item.Named();
  state.name = NameOf(element);
  if (item.scope.own) {
    state.rotation = NumberScanner(element.Get("data-rotation")).Next().value_or(0);
    NumberScanner centre(element.Get("data-rotation-centre"));
    const std::optional<double> x = centre.Next(), y = centre.Next();
    if (x && y) state.rotationCentre = {*x, *y};
  } else if (state.source && Determinant(state.place) > 0) {
    const double degrees = std::atan2(state.place.b, state.place.a) * 180 / std::numbers::pi;
    if (std::abs(degrees) > 1e-9) state.rotation = degrees;
  }
}

bool SvgShapes::IsInReach(const CurveData& curve) {
  const bool reached = IsWithinReach(curve);
  if (!reached) leftOut_.Add("shapes that lie too far away");
  return reached;
}

ShapeId SvgShapes::Add(const Item& item, ObjectState state) {
  const SvgScope& scope = item.scope;
  const std::string_view visibility = scope.style[SvgProperty::kVisibility];
  if (visibility == "hidden" || visibility == "collapse") return kNoShape;
  if (scope.copied || state.type == VGShapeType::Text) {
    for (const CurvePath& path : state.curve->paths) Spend(path.nodes.size());
  }
  Describe(item, state);
  const XmlNode& element = item.Named();
  if (state.type == VGShapeType::Bitmap && element.Get("stroke").empty()) {
    state.outline.type = VGOutlineType::None;
  } else {
    state.fill = paint_.FillOf(scope.style, element);
    state.outline = paint_.OutlineOf(scope.style, element, ScaleOf(scope.map));
    if (scope.own) TakeExactWidth(scope, element, state.outline);
  }
  const ShapeId holder = scope.holder->Place(drawing_);
  return drawing_.Add(std::move(state), holder);
}
