#include "drawing/files/svg/SvgShapes.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <set>
#include <utility>

#include "base/Utf8.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/IndexedPath.h"
#include "curves/PathBuilder.h"
#include "curves/Winding.h"
#include "drawing/Outlines.h"
#include "drawing/files/FilledPaths.h"
#include "drawing/files/svg/SvgNotes.h"
#include "drawing/files/svg/SvgPath.h"
#include "drawing/files/svg/SvgPlace.h"

namespace {

constexpr std::size_t kElement = 5;  // what a copied one costs at least

Affine Shift(double x, double y) { return {1, 0, 0, 1, x, y}; }

// `types` has a letter for each node; a closed path repeats that of its first node at the end.
// Returns false when they don't fit: reading has dropped or added a node.
bool SetNodeTypes(CurveData& curve, std::string_view types) {
  std::size_t count = 0;
  for (const CurvePath& path : curve.paths) count += path.nodes.size() + (path.closed ? 1 : 0);
  if (count != types.size()) return false;
  for (CurvePath& path : curve.paths) {
    for (CurveNode& node : path.nodes) {
      const char type = types.front();
      types.remove_prefix(1);
      if (type == 's' || type == 'a') node.type = VGNodeType::Smooth;
      if (type == 'z') node.type = VGNodeType::Symmetrical;
    }
    if (path.closed) types.remove_prefix(1);
  }
  return true;
}

// The note holds the width and, if another one was written, that too. It counts until another
// program sets the width anew. Lines without a width once had a vector effect in place of a note.
void TakeExactWidth(const SvgScope& scope, const XmlNode& element, OutlineStyle& outline) {
  constexpr double kRounding = 1e-5;
  NumberScanner note(element.Get("data-stroke-width"));
  const double width = note.Next().value_or(outline.width);
  const std::optional<double> thin = note.Next();
  // Lines without a width are written so, and keep it when Inkscape scales or welds them.
  if (scope.style[SvgProperty::kStrokeWidth].ends_with("em")) {
    outline.width = thin ? width : 0;
    return;
  }
  const double written = thin.value_or(width);
  // Older versions wrote only the attribute, which Inkscape scales with the shape. It names each
  // shape, and sets another width in the style.
  const bool isScaled = thin && !element.Get("id").empty() &&
                        element.Get("style").find("stroke-width") == std::string_view::npos;
  if (isScaled || std::abs(written - outline.width) < kRounding * written) outline.width = width;
  if (scope.style[SvgProperty::kVectorEffect] == "non-scaling-stroke") outline.width = 0;
}

// Arrowheads stand at the ends of a line, and a closed one has none.
bool HasMarkers(const SvgStyle& style) {
  using enum SvgProperty;
  return std::ranges::any_of(std::array{kMarkerStart, kMarkerMid, kMarkerEnd},
                             [&](SvgProperty marker) { return IsSet(style[marker]); });
}

// What lies beyond a clip is left out.
bool IsBeyond(const SvgClip* clip, const CurveData& curve) {
  const TRectDbl box = clip ? BoxOf(curve) : TRectDbl();
  for (; clip; clip = clip->outer) {
    if (clip->area->Hides(box)) return true;
  }
  return false;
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

// Inkscape writes shapes whose path effects were removed as paths without data, which tell only
// their kind and measures.
std::string_view KindOfBarePath(const XmlNode& element) {
  const bool isBare = element.name == "path" && element.Get("d").empty();
  return isBare ? element.Get("sodipodi:type") : std::string_view();
}

bool IsRectangle(const XmlNode& element) {
  return element.name == "rect" || KindOfBarePath(element) == "rect";
}

}  // namespace

std::string NameOf(const XmlNode& element, bool own) {
  const std::string_view label = element.Get("inkscape:label"), id = element.Get("id");
  if (!label.empty()) return std::string(label);
  // Inkscape names what has no id by its kind and a number, as in "path18", and copies "path18-3".
  const bool isNamedByKind = id.starts_with(element.name) &&
                             id.find_first_not_of("0123456789-", element.name.size()) == id.npos;
  return own && isNamedByKind ? std::string() : WithoutEscapes(id);
}

const XmlNode& RootOf(const XmlNode& element) {
  return element.parent ? RootOf(*element.parent) : element;
}

bool IsLayer(const XmlNode& element) {
  const XmlNode* first = element.firstChild;  // CorelDRAW marks a layer by its first child
  return element.Get("inkscape:groupmode") == "layer" ||
         (first && first->name == "metadata" && first->Get("id").ends_with("Corel-Layer"));
}

SvgShapes::Reader SvgShapes::ReaderOf(const XmlNode& element) {
  static const std::unordered_map<std::string_view, Reader> readers = {
      {"a", &SvgShapes::ReadGroup},         {"circle", &SvgShapes::ReadEllipse},
      {"ellipse", &SvgShapes::ReadEllipse}, {"g", &SvgShapes::ReadGroup},
      {"image", &SvgShapes::ReadPicture},   {"line", &SvgShapes::ReadLine},
      {"path", &SvgShapes::ReadPath},       {"polygon", &SvgShapes::ReadPath},
      {"polyline", &SvgShapes::ReadPath},   {"rect", &SvgShapes::ReadRectangle},
      {"svg", &SvgShapes::ReadWindow},      {"switch", &SvgShapes::ReadSwitch},
      {"text", &SvgShapes::ReadText},       {"use", &SvgShapes::ReadUse}};
  const auto found = readers.find(element.name);
  return found == readers.end() ? nullptr : found->second;
}

bool SvgShapes::IsShape(const XmlNode& element) { return ReaderOf(element) != nullptr; }

SvgScope SvgShapes::Inside(const XmlNode& element, const SvgScope& outer) {
  SvgScope scope = outer;
  scope.style = styles_.StyleOf(element, outer.style);
  if (!scope.style[SvgProperty::kTransform].empty()) {
    scope.map = outer.map * TransformOf(scope.style, outer.width, outer.height, leftOut_);
  }
  Fade(scope);
  return scope;
}

void SvgShapes::Fade(SvgScope& scope) {
  const double opacity = UserUnitsOf(scope.style[SvgProperty::kOpacity], 1).value_or(1);
  scope.opacity *= std::min(opacity, 1.0);
  constexpr double kSeen = 0.98;
  if (opacity < kSeen) scope.faded = faded_.Add(opacity, scope.faded);
}

void SvgShapes::NoteEffects(const SvgStyle& style) {
  if (IsSet(style[SvgProperty::kMask])) leftOut_.Add("masks");
  if (IsSet(style[SvgProperty::kFilter])) leftOut_.Add("filters");
  if (IsSet(style[SvgProperty::kMixBlendMode]) && style[SvgProperty::kMixBlendMode] != "normal")
    leftOut_.Add("blended colours");
}

ShapeId SvgShapes::Read(const XmlNode& element, const SvgScope& outer) {
  if (outer.copied) SpendOnCopy(element);
  const Reader reader = ReaderOf(element);
  if (!reader) {
    if (element.name == "foreignObject") leftOut_.Add("embedded pages");
    if (element.name == "flowRoot") leftOut_.Add("flowed text");
    return kNoShape;
  }
  Item item{element, Inside(element, outer), ScaleOf(outer.map), Determinant(outer.map) < 0};
  const SvgStyle& style = item.scope.style;
  // Inkscape hides what a live Boolean operation takes by a filter of this name.
  const bool isTaken =
      style[SvgProperty::kFilter].find("#selectable_hidder_filter") != std::string_view::npos;
  // A clip cuts, however faded it is.
  const bool isUnseen = item.scope.opacity <= 0 && !clipAreas_;
  if (style[SvgProperty::kDisplay] == "none" || isTaken || isUnseen) return kNoShape;
  // A container clips its contents itself, unless another program has taken them out of it.
  const bool isContained = item.scope.own && element.Get("data-holds") == "contents" &&
                           element.parent->Get("data-holds") == "container";
  std::optional<SvgClip> clip;
  if (!isContained) ReadClip(item.scope, clip);
  if (clip) item.scope.clip = &*clip;
  NoteEffects(style);

  if (depth_ > kDeepestGroups) throw HostError("The file is nested too deep to be opened.");
  ++depth_;
  ShapeId shape = (this->*reader)(item);
  --depth_;
  if (item.scope.own && shape != kNoShape) shape = ApplyNotes(drawing_, element, shape);
  return WithMarkers(item, shape);
}

// Copies of copies can grow beyond every memory, however short the file is.
void SvgShapes::Spend(std::size_t amount) {
  spent_ += amount;
  if (spent_ > allowed_) throw HostError("The file repeats its parts too often to be opened.");
}

// A copy costs what is read for it, also if it draws nothing. Pictures are read only once.
void SvgShapes::SpendOnCopy(const XmlNode& element) {
  constexpr std::size_t kBytesPerNode = 16;
  std::size_t bytes = 0;
  for (const XmlAttribute& attribute : element.attributes) {
    const bool isPicture = element.name == "image" && attribute.name.ends_with("href");
    bytes += attribute.name.size() + (isPicture ? 0 : attribute.value.size());
  }
  Spend(kElement + bytes / kBytesPerNode);
}

void SvgShapes::RequireRoomForText(std::size_t nodes) const {
  if (nodes >= roomForText_) throw HostError("The texts need more memory than there is.");
}

void SvgShapes::SpendOnText(const SvgScope& scope, std::size_t amount) {
  if (scope.copied) return Spend(amount);
  RequireRoomForText(amount);
  roomForText_ -= amount;
}

// Groups.

Holder SvgShapes::GroupFor(const Item& item) const {
  Holder group;
  group.outer = item.scope.holder;
  group.state.type = VGShapeType::Group;
  Describe(item, group.state);
  return group;
}

ShapeId SvgShapes::ReadGroup(const Item& item) {
  Holder group = GroupFor(item);
  SvgScope scope = item.scope;
  scope.holder = &group;
  scope.instance = nullptr;
  for (const XmlNode* child = item.element.firstChild; child; child = child->next) {
    Read(*child, scope);
  }
  if (IsLayer(item.element) && !scope.copied) layers_.insert(group.id);
  return group.id;
}

// A "switch" shows its first child that needs no extension and no particular language.
ShapeId SvgShapes::ReadSwitch(const Item& item) {
  for (const XmlNode* child = item.element.firstChild; child; child = child->next) {
    if (item.scope.copied) SpendOnCopy(*child);
    if (!IsShape(*child) || !child->Get("requiredExtensions").empty() ||
        !child->Get("systemLanguage").empty()) {
      continue;
    }
    return Read(*child, item.scope);
  }
  return kNoShape;
}

// Reads an inner "svg" or a "symbol", which has coordinates of its own. A "use" element may give
// its size.
ShapeId SvgShapes::ReadWindow(const Item& item) {
  const XmlNode* use = item.scope.instance;
  const auto side = [&](const char* name, double whole) {
    const std::string_view asked = use ? use->Get(name) : std::string_view();
    return UserUnitsOf(asked.empty() ? item.element.Get(name) : asked, whole).value_or(whole);
  };
  const double width = side("width", item.scope.width), height = side("height", item.scope.height);
  const SvgViewport view = ViewportOf(item.element, width, height);
  const Affine corner = item.scope.map * Shift(item.Length("x", item.scope.width),
                                               item.Length("y", item.scope.height));
  Item inside = item;
  inside.scope.map = corner * view.map;
  inside.scope.width = view.width;
  inside.scope.height = view.height;
  std::optional<SvgClip> clip;
  // Inkscape shows the whole of a symbol that has no view box. Where the page has no size either,
  // all programs do.
  const XmlNode& root = RootOf(item.element);
  const bool isWhole = item.element.name == "symbol" && item.element.Get("viewBox").empty() &&
                       ((program_ != SvgProgram::kThis && program_ != SvgProgram::kOther) ||
                        (root.Get("width").empty() && root.Get("viewBox").empty()));
  if (!isWhole) ClipToWindow(corner, width, height, inside.scope, clip);
  return ReadGroup(inside);
}

void SvgShapes::ClipToWindow(const Affine& corner, double width, double height, SvgScope& scope,
                             std::optional<SvgClip>& clip) const {
  const std::string_view overflow = scope.style[SvgProperty::kOverflow];
  if (overflow == "visible" || overflow == "auto" || !(width > 0 && height > 0)) return;
  const CurveData window = Mapped(RectangleOutline({0, height, width, 0}, 0), corner);
  if (!IsWithinReach(window)) return;
  scope.clip =
      &clip.emplace(std::make_shared<ClipArea>(window, PagesFrom(*scope.page)), scope.clip);
}

void SvgShapes::NoteFadedGroups() {
  if (faded_.LookOtherwise(drawing_)) leftOut_.Add("overlaps in faded groups");
}

// Clips.

// A clip inherits from the elements that hold it, and not from those that it clips.
SvgStyle SvgShapes::StyleWhereItStands(const XmlNode& element) const {
  return styles_.StyleOf(element,
                         element.parent ? StyleWhereItStands(*element.parent) : SvgStyle());
}

void SvgShapes::ReadClip(const SvgScope& around, std::optional<SvgClip>& clip) {
  const std::string_view reference = around.style[SvgProperty::kClipPath];
  if (!IsSet(reference)) return;
  const XmlNode* element = names_.Find(reference);
  if (!element && reference.starts_with("url(")) return;  // one that is missing takes nothing off
  const std::shared_ptr<const ClipArea> area = element ? ClipAreaOf(*element, around) : nullptr;
  if (!area) return leftOut_.Add("clips");
  for (const SvgClip* outer = around.clip; outer; outer = outer->outer) {
    if (outer->area == area) return;
  }
  clip = SvgClip{area, around.clip};
}

// Returns nothing when the clip is not known. Many elements in a row may share one.
std::shared_ptr<const ClipArea> SvgShapes::ClipAreaOf(const XmlNode& element,
                                                      const SvgScope& around) {
  const bool holdsItself = std::ranges::count(used_, &element) > 0;
  if (element.Get("clipPathUnits") == "objectBoundingBox" || holdsItself) return nullptr;
  const auto [found, isNew] = clipPaths_.try_emplace(&element);
  ClipPath& last = found->second;
  if (last.area && last.map == around.map && last.width == around.width &&
      last.height == around.height) {
    return last.area;
  }
  SvgScope scope{around.map, StyleWhereItStands(element), around.width, around.height, around.page};
  scope.copied = !isNew;
  std::vector<CurveData> areas;
  const int depth = depth_;
  const std::size_t used = used_.size();
  std::vector<CurveData>* const outer = std::exchange(clipAreas_, &areas);
  if (!outer) std::swap(spent_, spentOnClips_);
  used_.push_back(&element);
  std::shared_ptr<const ClipArea> area;
  try {
    if (++depth_ > kDeepestGroups) throw HostError("The clips are nested too deep.");
    std::optional<SvgClip> clip;
    ReadClip(scope, clip);  // A clip may itself be clipped.
    if (clip) scope.clip = &*clip;
    scope.map = scope.map * ReadTransform(element.Get("transform"));
    for (const XmlNode* child = element.firstChild; child; child = child->next) {
      Read(*child, scope);
    }
    area = std::make_shared<ClipArea>(ClipArea::Joined(areas, clipWork_), PagesFrom(*around.page));
  } catch (const HostError&) {  // it repeats too much
  }
  if (!outer) std::swap(spent_, spentOnClips_);
  clipAreas_ = outer;
  depth_ = depth;
  used_.resize(used);
  last = {around.map, around.width, around.height, area};
  return area;
}

// Returns the areas of all pages as they are measured on this one.
std::vector<TRectDbl> SvgShapes::PagesFrom(const SvgPage& page) const {
  std::vector<TRectDbl> areas;
  for (const SvgPage& other : pages_) {
    const TNodeSimple corner = other.Corner() - page.Corner();
    areas.push_back(MakeRect(corner, corner + TNodeSimple{other.width, other.height}));
  }
  return areas;
}

// Takes off what clips hide of a painted area, and returns false when nothing is left. What has an
// outline, texts and pictures stay whole and are told, and so does what bleeds over the edge of a
// page.
bool SvgShapes::Clip(const Item& item, ObjectState& state) {
  const bool isPicture = state.type == VGShapeType::Bitmap;
  const bool isFilled = clipAreas_ || isPicture || state.fill.type != VGFillType::None;
  const bool isOutlined = item.isOutlinedApart || state.outline.type != VGOutlineType::None;
  const bool isPainted =
      clipAreas_ || (isFilled && !isOutlined && !isPicture && state.type != VGShapeType::Text);
  const auto takesOff = [&](const SvgClip& clip) {
    return isPainted && (clipAreas_ || !clip.area->ShowsPage());
  };
  for (const SvgClip* clip = item.scope.clip; clip; clip = clip->outer) {
    if (takesOff(*clip) && !CutOff(*clip->area, state)) return false;
  }
  for (const SvgClip* clip = item.scope.clip; clip && !areClipsNoted_; clip = clip->outer) {
    if (!takesOff(*clip) && clip->area->Cuts(*state.curve, isFilled, clipWork_)) NoteClips();
  }
  return !IsBeyond(item.scope.clip, *state.curve);
}

bool SvgShapes::CutOff(const ClipArea& clip, ObjectState& state) {
  if (!clip.Cuts(*state.curve, /*isFilled=*/true, clipWork_)) return true;
  CurveRef seen = clip.SeenOf(*state.curve, clipWork_);
  if (!seen) {
    NoteClips();
    return true;
  }
  state.type = VGShapeType::Curve;
  state.source = nullptr;
  state.place = {};
  state.curve = std::move(seen);
  return !state.curve->paths.empty();
}

void SvgShapes::NoteClips() {
  leftOut_.Add("clips");
  areClipsNoted_ = true;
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
  scope.copied = scope.copied || target->name != "image";  // copies share a picture
  if (target->name == "symbol") SpendOnCopy(*target);
  used_.push_back(target);
  const ShapeId shape = target->name == "symbol"
                            ? ReadWindow({*target, Inside(*target, scope), item.unit, item.down})
                            : Read(*target, scope);
  used_.pop_back();
  return shape;
}

// Curves.

ShapeId SvgShapes::AddCurve(const Item& item, CurveData curve) {
  const SvgStyle& style = item.scope.style;
  if (curve.paths.empty() || !IsInReach(curve) || IsHidden(style)) return kNoShape;
  const std::string_view types = item.element.Get("sodipodi:nodetypes");
  const bool hasTypes = types.empty() ? item.scope.own : SetNodeTypes(curve, types);
  const CurveLook look = LookOf(item);
  ClosePaths(item, look, curve);
  if (clipAreas_) std::erase_if(curve.paths, IsHair);  // Nothing is seen through a line.
  if (curve.paths.empty()) return kNoShape;
  if (!hasTypes) std::ranges::for_each(curve.paths, FindSmoothNodes);
  const SvgProperty rule = clipAreas_ ? SvgProperty::kClipRule : SvgProperty::kFillRule;
  if (!look.filled || style[rule] == "evenodd") {
    // They were turned for programs that fill by winding.
    const std::string_view turned = item.scope.own ? item.element.Get("data-turned") : "";
    if (!turned.empty()) ReversePaths(curve, HolesOf(curve, windingWork_), turned == "holes");
    return AddOne(item, curve);
  }
  return AddFilledByWinding(item, look, std::move(curve));
}

SvgShapes::CurveLook SvgShapes::LookOf(const Item& item) {
  if (clipAreas_) return {.filled = true};
  // Another program may have drawn more between our shapes.
  if (item.scope.own && IsSaved()) return {};
  const SvgScope& scope = item.scope;
  CurveLook look;
  look.filled = paint_.FillOf(scope.style, item.element).type != VGFillType::None;
  look.outlined =
      paint_.OutlineOf(scope.style, item.element, ScaleOf(scope.map), scope.Diagonal()).type !=
      VGOutlineType::None;
  look.outlineShows = look.outlined && !paint_.IsOutlinedInOwnColor(scope.style);
  return look;
}

void SvgShapes::ClosePaths(const Item& item, const CurveLook& look, CurveData& curve) {
  if (look.filled) {
    if (!look.outlineShows && item.element.Get("sodipodi:type") == "arc") RemoveSlit(curve);
    CloseFilledPaths(curve, look.outlined);
  } else if (!item.scope.own && !HasMarkers(item.scope.style)) {
    CloseOutlinesThatMeet(curve);
  }
}

ShapeId SvgShapes::AddOne(const Item& item, CurveData& curve) {
  ObjectState state;
  state.curve = std::make_shared<CurveData>(std::move(curve));
  return Add(item, std::move(state));
}

ShapeId SvgShapes::AddFilledByWinding(const Item& item, const CurveLook& look, CurveData curve) {
  std::int64_t& allWork = clipAreas_ ? clipWork_ : windingWork_;
  std::int64_t work = allWork / 2;  // The rest is for other shapes.
  allWork -= work;
  CurveData area = curve;
  CloseFilledPaths(area, false);  // The fill goes on behind the gap of an outline.
  std::vector<CurveData> curves = FilledByWinding(area, work);
  const bool hasGaps = area != curve;
  const bool hasThinLine = look.outlineShows && !HasBroadLine(item);
  // An outline in several pieces may run round one face. One for machines stays with it as long as
  // its pieces don't meet, or it would be cut twice.
  const bool staysOne =
      (curves.size() == 1 && curves[0] == area) ||
      (hasGaps && (hasThinLine && curves.size() > 1 ? !RunsThroughItsFill(area, work)
                                                    : FillsWoundArea(area, work)));
  // A fill hides the lines behind it. Thin ones stay as they are, for the same reason.
  const bool hidesLines = look.outlineShows && !staysOne &&
                          (curves.size() == 1 || (!hasThinLine && RunsThroughItsFill(area, work)));
  if (work <= 0) leftOut_.Add("the filling of paths that overlap");
  allWork += std::max<std::int64_t>(work, 0);
  if (staysOne) return AddOne(item, curve);
  if (!hasGaps && !hidesLines) {
    return AddParts(item, curves,
                    [&](const Item& part, CurveData& one) { return AddOne(part, one); });
  }
  // The outline still runs through the area, so it becomes a shape of its own.
  const bool isBroad = HasBroadLine(item);  // Then clips cut both.
  const auto place = IsLineBehind(item.scope.style) ? curves.begin() : curves.end();
  const CurveData& outline = *curves.insert(place, std::move(curve));
  return AddParts(item, curves, [&](Item part, CurveData& one) {
    part.scope.style.Set(&one == &outline ? SvgProperty::kFill : SvgProperty::kStroke, "none");
    part.isOutlinedApart = !isBroad;
    return AddOne(part, one);
  });
}

// Adds the outline in the direction, and from the place, in which Inkscape draws it. Texts along it
// begin there.
void SvgShapes::AddOutline(const Item& item, PathBuilder& path) {
  const XmlNode& element = item.element;
  const std::string_view data = PathDataOf(element);
  if (!data.empty()) return ReadPathData(data, path);
  if (IsRectangle(element)) return AddRectangle(RectangleOf(item), path);
  if (element.name == "circle" || element.name == "ellipse")
    return AddEllipse(EllipseOf(item), path);
  if (element.name == "line") {
    path.MoveTo({item.Length("x1", item.scope.width), item.Length("y1", item.scope.height)});
    path.LineTo({item.Length("x2", item.scope.width), item.Length("y2", item.scope.height)});
  }
  NumberScanner scanner(element.Get("points"));
  for (bool isFirst = true;; isFirst = false) {
    const std::optional<double> x = scanner.Next(), y = scanner.Next();
    if (!x || !y) break;
    isFirst ? path.MoveTo({*x, *y}) : path.LineTo({*x, *y});
  }
  if (element.name == "polygon") path.Close();
}

ShapeId SvgShapes::ReadPath(const Item& item) {
  const std::string_view kind = KindOfBarePath(item.element);
  if (kind == "rect") return ReadRectangle(item);
  if (!kind.empty()) leftOut_.Add("some stars and spirals");
  return ReadOutline(item);
}

ShapeId SvgShapes::ReadOutline(const Item& item) {
  const SvgScope& scope = item.scope;
  const std::string_view data = PathDataOf(item.element);
  if (!data.empty() && scope.own && scope.map == scope.page->FromFile()) {
    const SvgCorner corner{Decimal(scope.page->x), Decimal(scope.map.f)};
    PathBuilder path({1, 0, 0, -1, 0, 0}, /*exact=*/true);
    ReadPathData(data, path, &corner);
    return AddWithDots(item, path);
  }
  PathBuilder path(scope.map, scope.own);
  AddOutline(item, path);
  return AddWithDots(item, path);
}

// Returns where lines without a length are seen beside the others and a fill of the same colour.
// Thin ones are left out, since a machine would prick them.
std::vector<TNodeSimple> SvgShapes::DotsOf(const Item& item, const CurveData& curve,
                                           const std::vector<TNodeSimple>& places) {
  if (places.empty() || clipAreas_ || !HasBroadLine(item)) return {};
  const OutlineStyle line = LineOf(item);
  if (line.cap == VGCap::Butt) return {};
  if (item.scope.copied) Spend(kElement * places.size());
  const IndexedCurve others(curve);
  const double close = line.width / 100;
  const bool isInFill = paint_.IsOutlinedInOwnColor(item.scope.style);
  std::set<std::pair<double, double>> taken;
  std::vector<TNodeSimple> dots;
  for (const TNodeSimple place : places) {
    const VGPlace among = others.PlaceOf(place, close);
    const bool isCovered = among == VGPlace::OnEdge || (isInFill && among == VGPlace::Inside);
    if (isCovered) continue;
    if (taken.emplace(std::round(place.X / close), std::round(place.Y / close)).second)
      dots.push_back(place);
  }
  return dots;
}

ShapeId SvgShapes::AddWithDots(const Item& item, PathBuilder& path) {
  CurveData curve = path.Take();
  const std::vector<TNodeSimple> dots = DotsOf(item, curve, path.Dots());
  if (dots.empty()) return AddCurve(item, std::move(curve));
  std::vector<std::optional<TNodeSimple>> parts(dots.begin(), dots.end());
  if (!curve.paths.empty()) parts.insert(parts.begin(), std::nullopt);
  return AddParts(item, parts, [&](const Item& part, const std::optional<TNodeSimple>& dot) {
    return dot ? AddDot(part, *dot) : AddCurve(part, std::move(curve));
  });
}

// A round end is seen as a disc, and a square one as a square that lies as the file's axes do.
ShapeId SvgShapes::AddDot(Item item, TNodeSimple middle) {
  const OutlineStyle line = LineOf(item);
  const bool isFixed = item.scope.style[SvgProperty::kVectorEffect] == "non-scaling-stroke";
  const Affine map = isFixed ? Affine{1, 0, 0, -1} : item.scope.map;
  const double scale = ScaleOf(map), half = line.width / 2;
  item.scope.map = {map.a / scale,  map.b / scale, -map.c / scale,
                    -map.d / scale, middle.X,      middle.Y};
  item.scope.style = FilledLikeItsLine(item.scope.style);
  if (line.cap == VGCap::Round) {
    return AddShape(item, VGShapeType::Ellipse,
                    std::make_shared<ShapeSource>(EllipseSource{half, half}), {});
  }
  return AddShape(item, VGShapeType::Rectangle,
                  std::make_shared<ShapeSource>(RectangleSource{line.width, line.width}),
                  Shift(-half, -half));
}

ShapeId SvgShapes::ReadLine(const Item& item) {
  Item line = item;
  line.scope.style.Set(SvgProperty::kFill, "none");
  return ReadOutline(line);
}

void SvgShapes::Describe(const Item& item, ObjectState& state) const {
  const XmlNode& element = item.Named();
  state.name = NameOf(element, item.scope.own);
  if (item.scope.own) {
    state.rotation = NumberScanner(element.Get("data-rotation")).Next().value_or(0);
    NumberScanner centre(element.Get("data-rotation-centre"));
    const std::optional<double> x = centre.Next(), y = centre.Next();
    if (x && y) state.rotationCentre = {*x, *y};
  } else if (state.source && Determinant(state.place) > 0) {
    const double degrees = Degrees(std::atan2(state.place.b, state.place.a));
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
  if (IsHidden(scope.style)) return kNoShape;
  for (const CurvePath& path : state.curve->paths) {
    if (state.type == VGShapeType::Text) {
      SpendOnText(scope, path.nodes.size());
    } else if (scope.copied) {
      Spend(path.nodes.size());
    }
  }
  if (!clipAreas_) {
    if (std::optional<CurveData> line = AreaOfBroadLine(item, state))
      return AddWithLine(item, std::move(state), std::move(*line));
  }
  if (IsBeyond(scope.clip, *state.curve)) return kNoShape;
  if (clipAreas_) {
    if (Clip(item, state)) clipAreas_->push_back(*state.curve);
    return kNoShape;
  }
  if (!Paint(item, state) || !Clip(item, state)) return kNoShape;
  Describe(item, state);
  const ShapeId shape = drawing_.Add(std::move(state), scope.holder->Place(drawing_));
  if (scope.faded > 0) faded_.AddShape(shape, scope.faded);
  return shape;
}

// Returns false when nothing of the shape is seen.
bool SvgShapes::Paint(const Item& item, ObjectState& state) {
  const SvgScope& scope = item.scope;
  const XmlNode& element = item.Named();
  if (state.type == VGShapeType::Bitmap && element.Get("stroke").empty()) {
    state.outline.type = VGOutlineType::None;
  } else {
    state.fill = paint_.FillOf(scope.style, element);
    state.outline = LineOf(item);
    // The copies that Inkscape calls clones have the width of their original.
    const bool isNoted = !item.element.Get("data-stroke-width").empty();
    const bool isOutlined = state.outline.type != VGOutlineType::None;
    if (isOutlined && IsSet(scope.style[SvgProperty::kStrokeDasharray])) leftOut_.Add("dashes");
    if (scope.own) TakeExactWidth(scope, isNoted ? item.element : element, state.outline);
    // Other programs lay such frames round shapes and pages. None of them is to be cut. Ours tell
    // that they have neither fill nor stroke.
    const bool isSeen = state.type == VGShapeType::Bitmap || state.fill.type != VGFillType::None ||
                        state.outline.type != VGOutlineType::None;
    const bool isOurs = scope.own && !element.Get("fill").empty() && !element.Get("stroke").empty();
    if (!isSeen && !isOurs && !styles_.PassedOver()) return false;
  }
  const double opacity = paint_.OpacityOf(scope.style, state.fill.type != VGFillType::None,
                                          state.outline.type != VGOutlineType::None);
  state.transparency = 100 * (1 - scope.opacity * opacity);
  return true;
}
