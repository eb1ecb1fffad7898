// The part of SvgShapes that draws markers: the arrowheads of lines, and whatever else stands on
// the nodes of a path. They become shapes of their own, in a group with their line.
#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "curves/CurveMeasure.h"
#include "curves/PathBuilder.h"
#include "drawing/files/svg/SvgPlace.h"
#include "drawing/files/svg/SvgShapes.h"

namespace {

// Finds the nodes of an outline and the directions there. Unlike a curve's nodes, a point without a
// segment counts, and those within an arc don't.
class NodeFinder : public PathBuilder {
 public:
  struct Node {
    TNodeSimple point;
    std::optional<double> in, out;  // in degrees; none where the outline begins or ends

    // The middle between both. Where the outline turns back on itself, it is that of Inkscape.
    double Angle() const {
      const double first = in.value_or(out.value_or(0)), second = out.value_or(first);
      return (first + second) / 2 + (std::abs(first - second) > 180 ? 180 : 0);
    }
  };

  // Ends nearer than `gap` close an outline without a further segment. With `turnsAtStart`, the
  // first node of a closed outline is one between two segments, like the others.
  NodeFinder(double gap, bool turnsAtStart)
      : PathBuilder({}), gap_(gap), turnsAtStart_(turnsAtStart) {}

  const std::vector<Node>& Nodes() const { return nodes_; }

  void MoveTo(TNodeSimple point) override {
    PathBuilder::MoveTo(point);
    Begin(point);
  }
  void LineTo(TNodeSimple end) override {
    Add(StraightLine(Current(), end));
    PathBuilder::LineTo(end);
  }
  void CurveTo(TNodeSimple control1, TNodeSimple control2, TNodeSimple end) override {
    Add({Current(), control1, control2, end});
    PathBuilder::CurveTo(control1, control2, end);
  }
  void ArcTo(double rx, double ry, double degrees, bool large, bool clockwise,
             TNodeSimple end) override {
    const auto before = std::ssize(nodes_);
    PathBuilder::ArcTo(rx, ry, degrees, large, clockwise, end);
    if (std::ssize(nodes_) > before) nodes_.erase(nodes_.begin() + before, nodes_.end() - 1);
  }
  void Close() override {
    if (nodes_.empty()) return;
    if (Distance(Current(), nodes_[first_].point) > gap_)
      Add(StraightLine(Current(), nodes_[first_].point));
    PathBuilder::Close();
    if (turnsAtStart_) {
      nodes_[first_].in = nodes_.back().in;
      nodes_.back().out = nodes_[first_].out;
    }
    isClosed_ = true;
  }

 private:
  void Begin(TNodeSimple point) {
    first_ = nodes_.size();
    nodes_.push_back({point, {}, {}});
    isClosed_ = false;
  }

  void Add(const Bezier& segment) {
    if (isClosed_) Begin(segment.start);
    const TNodeSimple out = DirectionOf(segment, 0), in = DirectionOf(segment, 1);
    if (out == TNodeSimple()) return;  // The segment has no length.
    nodes_.back().out = Degrees(std::atan2(out.Y, out.X));
    nodes_.push_back({segment.end, Degrees(std::atan2(in.Y, in.X)), {}});
  }

  const double gap_;
  const bool turnsAtStart_;
  std::vector<Node> nodes_;
  std::size_t first_ = 0;  // of the present outline
  bool isClosed_ = false;
};

// Returns the point of the marker that lies on the node, as it lies in the marker's frame.
TNodeSimple ReferencePointOf(const XmlNode& marker, const SvgViewport& frame) {
  const auto place = [&](const char* name, double whole) {
    const std::string_view text = marker.Get(name);
    return text.empty() ? 0 : PlaceOn(text, whole);
  };
  return frame.map({place("refX", frame.width), place("refY", frame.height)});
}

// Returns the angle of a marker in degrees. `along` is that of the line.
double AngleOf(const XmlNode& marker, double along, bool isAtStart) {
  const std::string_view orient = marker.Get("orient");
  if (!orient.starts_with("auto")) return ReadAngle(orient);
  return isAtStart && orient == "auto-start-reverse" ? along + 180 : along;
}

}  // namespace

// Only Inkscape shows those of rectangles and ellipses. Markers have none themselves.
bool SvgShapes::CarriesMarkers(const Item& item) const {
  const std::string_view kind = item.element.name;
  const SvgStyle& style = item.scope.style;
  const bool isLine = kind == "path" || kind == "line" || kind.starts_with("poly");
  const bool isOther = kind == "rect" || kind == "circle" || kind == "ellipse";
  return (isLine || (isOther && program_ != SvgProgram::kOther)) && !clipAreas_ && !style.carrier &&
         !IsHidden(style);
}

std::vector<SvgShapes::MarkerPlace> SvgShapes::MarkerPlacesOf(const Item& item) const {
  NodeFinder outline(kSameNode / ScaleOf(item.scope.map), program_ == SvgProgram::kOther);
  AddOutline(item, outline);
  std::vector<MarkerPlace> places;
  for (const NodeFinder::Node& node : outline.Nodes()) places.push_back({node.point, node.Angle()});
  return places;
}

ShapeId SvgShapes::WithMarkers(const Item& item, ShapeId line) {
  using enum SvgProperty;
  const SvgStyle& style = item.scope.style;
  const auto isMissing = [&](SvgProperty which) { return !IsSet(style[which]); };
  if (std::ranges::all_of(std::array{kMarkerStart, kMarkerMid, kMarkerEnd}, isMissing) ||
      !CarriesMarkers(item)) {
    return line;
  }
  const std::vector<MarkerPlace> places = MarkerPlacesOf(item);
  if (places.empty()) return line;
  const std::span<const MarkerPlace> all(places);
  Holder group = GroupFor(item);
  std::swap(spent_, spentOnMarkers_);
  AddMarkers(item, kMarkerStart, all.first(1), group);
  if (all.size() > 2) AddMarkers(item, kMarkerMid, all.subspan(1, all.size() - 2), group);
  AddMarkers(item, kMarkerEnd, all.last(1), group);
  std::swap(spent_, spentOnMarkers_);
  if (group.id == kNoShape) return line;
  if (line != kNoShape) {
    const bool isInFront = style[kPaintOrder].starts_with("markers");
    isInFront ? drawing_.MoveInto(line, group.id)
              : drawing_.PlaceBehind(line, drawing_.Links(group.id).back);
  }
  for (const ShapeId part : drawing_.WithMembers(group.id)) drawing_.Change(part).name.clear();
  Describe(item, drawing_.Change(group.id));
  return group.id;
}

// Adds the same marker at all places, as long as the memory allows it.
void SvgShapes::AddMarkers(const Item& item, SvgProperty which, std::span<const MarkerPlace> places,
                           Holder& group) {
  const SvgStyle& line = item.scope.style;
  const XmlNode* const marker = OwnArrow(line[which]) ? nullptr : names_.Find(line[which]);
  if (!marker || marker->name != "marker") return;
  SvgScope scope = item.scope;
  scope.style = StyleWhereItStands(*marker);
  scope.style.carrier = &line;
  scope.holder = &group;
  scope.instance = nullptr;
  scope.copied = true;
  scope.own = false;

  const double whole = item.scope.Diagonal();
  const auto side = [&](const char* name) { return UserUnitsOf(marker->Get(name), whole); };
  const double width = side("markerWidth").value_or(3), height = side("markerHeight").value_or(3);
  const bool isFixed = marker->Get("markerUnits") == "userSpaceOnUse";
  const double scale =
      isFixed ? 1 : UserUnitsOf(line[SvgProperty::kStrokeWidth], whole, line.fontSize).value_or(1);
  // Nobody sees the heads of hairlines, but machines would cut them.
  constexpr double kHairline = 0.03;  // mm
  const bool isSeen = isFixed || scale * ScaleOf(item.scope.map) > kHairline;
  if (!(width > 0 && height > 0 && isSeen)) return;
  const SvgViewport frame = ViewportOf(*marker, width, height);
  const TNodeSimple reference = ReferencePointOf(*marker, frame);
  scope.width = frame.width;
  scope.height = frame.height;

  // Inkscape clips no marker, and one of its own lies beside its frame.
  const bool isClipped = marker->Get("inkscape:stockid").empty();
  for (const auto& [point, along] : places) {
    if (spent_ > allowed_ / 2) return leftOut_.Add("arrowheads");
    const double angle = Radians(AngleOf(*marker, along, which == SvgProperty::kMarkerStart));
    const double cosine = scale * std::cos(angle), sine = scale * std::sin(angle);
    const Affine corner = item.scope.map * Affine{cosine, sine, -sine, cosine, point.X, point.Y} *
                          Affine{1, 0, 0, 1, -reference.X, -reference.Y};
    SvgScope here = scope;
    here.map = corner * frame.map;
    std::optional<SvgClip> clip;
    if (isClipped) ClipToWindow(corner, width, height, here, clip);
    for (const XmlNode* child = marker->firstChild; child; child = child->next) Read(*child, here);
  }
}
