// Writes SVG files that read back as the same drawing, and that other programs show as it looks.
// What Inkscape adds to them must work as in any other drawing, so nothing in the file turns it
// over, moves it or hands a look down to it.
#include <QByteArray>
#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>
#include <set>
#include <unordered_map>

#include "base/Parallel.h"
#include "base/Units.h"
#include "base/Utf8.h"
#include "curves/CurveEdit.h"
#include "curves/Winding.h"
#include "drawing/Letters.h"
#include "drawing/Outlines.h"
#include "drawing/Paragraphs.h"
#include "drawing/Pictures.h"
#include "drawing/PrintedLines.h"
#include "drawing/files/Files.h"
#include "drawing/files/svg/PageRow.h"
#include "drawing/files/svg/SvgNotes.h"
#include "drawing/files/svg/SvgPaint.h"
#include "drawing/files/svg/SvgPath.h"
#include "drawing/files/svg/XmlTree.h"

namespace {

// Characters that XML can't hold are replaced, so that the file can always be read.
void AppendEscaped(std::string& out, std::string_view text) {
  const auto isPlain = [](char c) {
    return c >= ' ' && c <= '~' && c != '&' && c != '<' && c != '>' && c != '"';
  };
  if (std::all_of(text.begin(), text.end(), isPlain)) {
    out += text;
    return;
  }
  while (!text.empty()) {
    const std::optional<char32_t> character = TakeCharacter(text);
    if (!character) text.remove_prefix(1);
    const char32_t c = character.value_or(0);
    const bool isKnown =
        c == '\t' || c == '\n' || c == '\r' || (c >= 0x20 && c != 0xFFFE && c != 0xFFFF);
    if (!isKnown) {
      AppendUtf8(out, 0xFFFD);
    } else if (c < 0x20 || c == '&' || c == '<' || c == '>' || c == '"') {
      out += "&#" + std::to_string(static_cast<unsigned>(c)) + ";";
    } else {
      AppendUtf8(out, c);
    }
  }
}

bool HaveSamePoints(const CurveData& a, const CurveData& b) {
  const auto sameNodes = [](const CurvePath& p, const CurvePath& q) {
    return std::equal(p.nodes.begin(), p.nodes.end(), q.nodes.begin(), q.nodes.end(),
                      [](const CurveNode& m, const CurveNode& n) {
                        return m.position == n.position && m.in == n.in && m.out == n.out;
                      });
  };
  return std::equal(a.paths.begin(), a.paths.end(), b.paths.begin(), b.paths.end(), sameNodes);
}

// Returns a letter for each node; a closed path repeats that of its first node at the end. The text
// is empty when all nodes are corners.
std::string NodeTypesOf(const CurveData& curve) {
  std::string types;
  for (const CurvePath& path : curve.paths) {
    const std::size_t first = types.size();
    for (const CurveNode& node : path.nodes) types += "csz"[static_cast<int>(node.type)];
    if (path.closed) types += types[first];
  }
  return types.find_first_not_of('c') == types.npos ? std::string() : types;
}

// "wght=550,wdth=80" becomes "'wght' 550,'wdth' 80".
std::string AxesForSvg(std::string_view axes) {
  std::string list = "'";
  for (const char c : axes) list += c == '=' ? "' " : c == ',' ? ",'" : std::string(1, c);
  return list;
}

// Font names need quotes, but generic families such as "serif" must have none. These are known by
// being written in lower case.
std::string QuotedFamilies(std::string_view families) {
  std::string quoted;
  bool inName = false, inQuotes = false;
  const auto turnQuotes = [&](bool on) {
    if (on != inQuotes) quoted += '\'';
    inQuotes = on;
  };
  for (const char c : families) {
    if (c == ',') {
      turnQuotes(false);
      inName = false;
    } else if (!inName && c != ' ') {
      turnQuotes(!(c >= 'a' && c <= 'z'));
      inName = true;
    }
    quoted += c;
  }
  turnQuotes(false);
  return quoted;
}

// Every program begins a file in its own way, so IsFromWriteSvg knows ours by this.
constexpr std::string_view kHead =
    "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
    "<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\""
    " xmlns:inkscape=\"http://www.inkscape.org/namespaces/inkscape\""
    " xmlns:sodipodi=\"http://sodipodi.sourceforge.net/DTD/sodipodi-0.dtd\"";

// Packing a photo takes a while, so it is done once.
const std::string& PackedPicture(const PictureSource& picture) {
  if (IsForAllPrograms(picture.bytes)) return picture.bytes;
  if (picture.packed.empty()) picture.packed = PackedForAllPrograms(picture.bytes);
  return picture.packed;
}

// Shapes that Inkscape draws and selects are those of the layer with this id. It stands for a group
// without a name, and Inkscape itself always gives a number.
constexpr std::string_view kCurrentLayer = "g-";

// Thinner outlines count as having no width. Boxes have 0.001 mm, which may be rounded.
constexpr double kThinnest = 0.0009;  // mm

class SvgWriter {
 public:
  explicit SvgWriter(const Drawing& drawing) : drawing_(drawing) {}

  std::string Write() {
    const std::vector<ShapeId> pages = drawing_.Children(drawing_.Root());
    const std::vector<double> lefts = LeftsOfPages(drawing_);
    current_ = LayerToWorkOn(pages);
    Head(drawing_.State(pages[0]).page);
    // Inkscape 1.4 stretches each page that is told to whole points when it exports a PDF file.
    const bool isPlain = pages.size() == 1 && drawing_.State(pages[0]).name.empty();
    for (std::size_t i = 0; i < pages.size() && !isPlain; ++i) PageFrame(pages[i], lefts[i]);
    Guidelines();
    out_ += "</sodipodi:namedview>\n";
    SharedPictures();
    // The first page comes last, and so in front: Inkscape adds to its layers what is drawn on any
    // of them, and there it must cover what lies below it.
    for (std::size_t i = pages.size(); i-- > 0;) Page(pages[i], i + 1, lefts[i]);
    Arrowheads();
    out_ += "</svg>\n";
    return std::move(out_);
  }

 private:
  void Attribute(std::string_view name, std::string_view value) {
    (((out_ += ' ') += name) += "=\"");
    AppendEscaped(out_, value);
    out_ += '"';
  }
  void Attribute(std::string_view name, double value) {
    (((out_ += ' ') += name) += "=\"");
    AppendNumber(out_, value);
    out_ += '"';
  }
  void Attribute(std::string_view name, TNodeSimple point) {
    (((out_ += ' ') += name) += "=\"");
    AppendNumber(out_, point.X);
    AppendNumber(out_ += ' ', point.Y);
    out_ += '"';
  }
  void Attribute(std::string_view name, Decimal value) {
    (((out_ += ' ') += name) += "=\"");
    value.AppendTo(out_);
    out_ += '"';
  }

  // Other programs take the size of the file for that of its first page.
  void Head(const TRectDbl& page) {
    (out_ += kHead) += " width=\"";
    AppendNumber(out_, page.Width());
    out_ += "mm\" height=\"";
    AppendNumber(out_, page.Height());
    out_ += "mm\" viewBox=\"0 0 ";
    AppendNumber(out_, page.Width());
    out_ += ' ';
    AppendNumber(out_, page.Height());
    out_ += "\">\n<sodipodi:namedview";
    if (current_ != kNoShape) Attribute("inkscape:current-layer", kCurrentLayer);
    const VGUnit unit = drawing_.rulerUnit;
    Attribute("inkscape:document-units", unit == VGUnit::Inch         ? "in"
                                         : unit == VGUnit::Centimetre ? "cm"
                                         : unit == VGUnit::Metre      ? "m"
                                                                      : "mm");
    out_ += ">\n";
  }

  // Returns the layer in front that can be changed; one that holds shapes, if there is any.
  ShapeId LayerToWorkOn(const std::vector<ShapeId>& pages) const {
    ShapeId empty = kNoShape;
    for (const ShapeId page : pages) {
      const std::vector<ShapeId> layers = drawing_.Children(page);
      for (const ShapeId layer : std::views::reverse(layers)) {
        const ObjectState& state = drawing_.State(layer);
        if (!state.visible || state.locked) continue;
        if (drawing_.Links(layer).front != kNoShape) return layer;
        if (empty == kNoShape) empty = layer;
      }
    }
    return empty;
  }

  void PageFrame(ShapeId page, double left) {
    const ObjectState& state = drawing_.State(page);
    out_ += "<inkscape:page";
    Attribute("x", left);
    Attribute("y", 0);
    Attribute("width", state.page.Width());
    Attribute("height", state.page.Height());
    if (!state.name.empty()) Attribute("inkscape:label", state.name);
    out_ += "/>\n";
  }

  // Guidelines count upwards from the foot of the first page, and name their normal as orientation.
  void Guidelines() {
    for (const VGGuideline& guideline : drawing_.State(drawing_.Root()).guidelines) {
      out_ += "<sodipodi:guide position=\"";
      AppendNumber(out_, guideline.vertical ? guideline.position : 0);
      out_ += ',';
      AppendNumber(out_, guideline.vertical ? 0 : guideline.position);
      out_ += '"';
      Attribute("orientation", guideline.vertical ? "1,0" : "0,-1");
      out_ += "/>\n";
    }
  }

  // The group of a page tells where the page lies, and its layers take that back.
  void Page(ShapeId page, std::size_t number, double left) {
    corner_ = {Decimal(left), Decimal(drawing_.State(page).page.Height())};
    out_ += "<g inkscape:groupmode=\"layer\"";
    Attribute("inkscape:label", "Page " + std::to_string(number));
    Attribute("data-page", std::to_string(number));
    if (left != 0) Transform({1, 0, 0, 1, left, 0});
    out_ += ">\n";
    for (const ShapeId layer : drawing_.Children(page)) {
      const ObjectState& state = drawing_.State(layer);
      out_ += "<g inkscape:groupmode=\"layer\"";
      if (layer == current_) Attribute("id", kCurrentLayer);
      Attribute("inkscape:label", state.name);
      if (left != 0) Transform({1, 0, 0, 1, -left, 0});
      if (!state.visible) Attribute("style", "display:none");
      if (state.locked) Attribute("sodipodi:insensitive", "true");
      out_ += ">\n";
      Shapes(layer);
      out_ += "</g>\n";
    }
    out_ += "</g>\n";
  }

  void Shapes(ShapeId parent) {
    const ShapeId effect = drawing_.EffectOf(parent);  // It was written before its group.
    for (const ShapeId id : drawing_.Children(parent)) {
      if (id != effect) WithEffect(id);
    }
  }

  // Ends the start tag that was begun, writes what the element holds, and closes it.
  template <class Write>
  void Holding(std::string_view element, const Write& write) {
    if (++depth_ > kDeepestGroups) throw HostError("The groups are nested too deep to be saved.");
    out_ += ">\n";
    write();
    ((out_ += "</") += element) += ">\n";
    --depth_;
  }

  void WithEffect(ShapeId id) {
    const ShapeId effect = drawing_.EffectOf(id);
    if (effect == kNoShape) return WithContents(id);
    out_ += "<g data-holds=\"effect\"";
    Holding("g", [&] {
      WithEffect(effect);
      WithContents(id);
    });
  }

  void WithContents(ShapeId id) {
    const std::vector<ShapeId> contents = drawing_.ContentsOf(id);
    if (contents.empty()) return WithLink(id);
    const std::string clip = "zelk-clip-" + std::to_string(++clips_);
    out_ += "<g data-holds=\"container\"";
    Holding("g", [&] {
      WithLink(id);
      out_ += "<clipPath id=\"" + clip + "\"><path clip-rule=\"evenodd\" d=\"";
      AppendPathData(out_, *drawing_.State(id).curve, &corner_);
      out_ += "\"/></clipPath>\n<g data-holds=\"contents\" clip-path=\"url(#" + clip + ")\"";
      Holding("g", [&] {
        for (const ShapeId inside : contents) WithEffect(inside);
      });
    });
  }

  void WithLink(ShapeId id) {
    const std::string& address = drawing_.State(id).hyperlink;
    if (address.empty()) return Shape(id);
    out_ += "<a";
    Attribute("xlink:href", address);
    Holding("a", [&] { Shape(id); });
  }

  void Shape(ShapeId id) {
    const ObjectState& state = drawing_.State(id);
    if (state.type == VGShapeType::Group) {
      out_ += "<g";
      Description(state);
      Holding("g", [&] { Shapes(id); });
    } else if (!state.source) {
      Path(state);
    } else if (const auto* rectangle = std::get_if<RectangleSource>(state.source.get())) {
      Rectangle(state, *rectangle);
    } else if (const auto* ellipse = std::get_if<EllipseSource>(state.source.get())) {
      Ellipse(state, *ellipse);
    } else if (const auto* text = std::get_if<TextSource>(state.source.get())) {
      Text(state, *text);
    } else if (const auto* picture = std::get_if<PictureSource>(state.source.get())) {
      Picture(state, *picture);
    }
  }

  // Writes the attributes that all shapes have.

  void Transform(const Affine& map) {
    out_ += " transform=\"matrix(";
    for (const double number : {map.a, map.b, map.c, map.d, map.e, map.f}) {
      if (!out_.ends_with('(')) out_ += ' ';
      AppendNumber(out_, number);
    }
    out_ += ")\"";
  }

  void Description(const ObjectState& state) {
    if (!state.name.empty()) Attribute("inkscape:label", state.name);
    if (state.rotation != 0) Attribute("data-rotation", state.rotation);
    if (state.rotationCentre) Attribute("data-rotation-centre", *state.rotationCentre);
  }

  // Programs for machines may know attributes only, and what Inkscape makes of a shape keeps its
  // style only. So both tell how it looks.
  void Look(std::string_view name, const auto& value) {
    Attribute(name, value);
    const std::size_t start = out_.rfind('"', out_.size() - 2) + 1;
    if (!style_.empty()) style_ += ';';
    ((style_ += name) += ':').append(out_, start, out_.size() - 1 - start);
  }

  void Color(std::string_view name, std::string_view noteName, const IVGColor& color) {
    Look(name, color.Hex());
    const std::string note = ColorNote(color);
    if (!note.empty()) Attribute(noteName, note);
  }

  void Style(const ObjectState& state) {
    Looks(state);
    if (state.type != VGShapeType::Bitmap) Attribute("style", style_);
    style_.clear();
  }

  void Looks(const ObjectState& state) {
    if (state.transparency > 0) {
      Look("opacity", WrittenOpacity(state.transparency));
      Attribute("data-transparency", state.transparency);
    }
    if (state.fill.type == VGFillType::Uniform) {
      Color("fill", "data-fill", state.fill.color);
    } else {
      Look("fill", "none");
    }
    const OutlineStyle& outline = state.outline;
    if (outline.type != VGOutlineType::Plain) return Attribute("stroke", "none");
    Color("stroke", "data-stroke", outline.color);
    outline.width < kThinnest ? NoWidth(state) : Width(outline.width, state);
    if (outline.join == VGJoin::Mitre)
      AppendNumber(style_ += ";stroke-miterlimit:", outline.mitreLimit);
    if (outline.cap == VGCap::Round) Look("stroke-linecap", "round");
    if (outline.cap == VGCap::Square) Look("stroke-linecap", "square");
    if (outline.join == VGJoin::Round) Look("stroke-linejoin", "round");
    if (outline.join == VGJoin::Bevel) Look("stroke-linejoin", "bevel");
    if (outline.startArrow) Arrowhead("start", outline.startArrow, outline.color);
    if (outline.endArrow) Arrowhead("end", outline.endArrow, outline.color);
  }

  static Affine PlaceOf(const ObjectState& state) { return state.source ? state.place : Affine(); }

  // The transform of a shape scales its outline too.
  void Width(double width, const ObjectState& state) {
    const double written = width / ScaleOf(PlaceOf(state));
    Look("stroke-width", written);
    if (written != width) Attribute("data-stroke-width", width);
  }

  // Other programs leave out lines without a width, so these get one that lasers still cut. In the
  // style it is told in sizes of the font: so Inkscape leaves it as it is when it scales the line,
  // or makes others of it, and a width that somebody chooses is known by another unit.
  void NoWidth(const ObjectState& state) {
    constexpr double kForLasers = 0.025;  // mm; the most is 0.0254 mm
    const Affine place = PlaceOf(state);
    const double written = kForLasers / LargestScaleOf(place);
    Attribute("stroke-width", written);
    AppendNumber(out_ += " data-stroke-width=\"", state.outline.width);
    AppendNumber(out_ += ' ', written * ScaleOf(place));
    out_ += '"';
    double font = 16;  // of shapes that name none; Inkscape takes 12
    if (const auto* text = std::get_if<TextSource>(state.source.get()))
      font = text->points * kPoint;
    AppendNumber(style_ += ";stroke-width:", std::min(written, kForLasers) / font);
    style_ += "em";
  }

  // Few programs let a marker take the colour of its line, so each colour gets a marker of its own.
  void Arrowhead(const std::string& end, int number, const IVGColor& color) {
    const std::string name =
        "zelk-arrow-" + end + '-' + color.Hex().substr(1) + '-' + std::to_string(number);
    arrowheads_[name] = {end == "start" ? kArrowLength : -kArrowLength, color};
    Look("marker-" + end, "url(#" + name + ')');
  }

  void Arrowheads() {
    for (const auto& [name, arrowhead] : arrowheads_) {
      out_ += "<marker id=\"" + name + "\" orient=\"auto\" overflow=\"visible\"><path d=\"M0 0";
      for (const double side : {kArrowWidth / 2, -kArrowWidth / 2}) {
        AppendNumber(out_ += 'L', arrowhead.base);
        AppendNumber(out_ += ' ', side);
      }
      out_ += "Z\" fill=\"" + arrowhead.color.Hex() + "\"/></marker>\n";
    }
  }

  // An outline that was moved differs by rounding from the one that its source gives. It is then
  // written too, so that it comes back bit for bit.
  void ExactOutline(const ObjectState& state) {
    if (HaveSamePoints(*state.curve, Mapped(OutlineOf(*state.source), state.place))) return;
    out_ += " data-outline=\"";
    AppendPathData(out_, *state.curve);
    out_ += '"';
  }

  // Counting downwards from the top of the page rounds the place of a shape, so it is noted, too.
  void NotePlace(const Affine& place) { Attribute("data-place", TNodeSimple{place.e, place.f}); }

  // Letters and pictures stand upright where y runs down.
  void Upright(const Affine& place) {
    out_ += " transform=\"matrix(";
    for (const double number : {place.a, 0 - place.b, 0 - place.c, place.d}) {
      AppendNumber(out_, number);
      out_ += ' ';
    }
    (corner_.x + Decimal(place.e)).AppendTo(out_);
    (corner_.y - Decimal(place.f)).AppendTo(out_ += ' ');
    out_ += ")\"";
    NotePlace(place);
  }

  // A shape that was only moved gets two position attributes instead of a transform. `height` is
  // what it reaches above its place.
  void Position(const Affine& place, std::string_view x, std::string_view y, double height) {
    if (place != Affine{1, 0, 0, 1, place.e, place.f}) {
      Upright(place);
      if (height > 0) Attribute(y, -height);
      return;
    }
    Attribute(x, corner_.x + Decimal(place.e));
    Attribute(y, corner_.y - Decimal(place.f) - Decimal(height));
    NotePlace(place);
  }

  // The shapes.

  // A transform would stretch the outline with the shape, but here it is even all round.
  static bool HasStretchedLine(const ObjectState& state) {
    constexpr double kEven = 1.001;
    const double largest = LargestScaleOf(state.place);
    return state.outline.type == VGOutlineType::Plain && state.outline.width >= kThinnest &&
           largest * largest > kEven * std::abs(Determinant(state.place));
  }

  // A shape that was only made wider or higher is like one that was drawn so.
  static bool IsAlongAxes(const Affine& place) {
    return place.b == 0 && place.c == 0 && place.a > 0 && place.d > 0;
  }
  static ObjectState Unstretched(ObjectState state, ShapeSource seen) {
    state.source = std::make_shared<ShapeSource>(std::move(seen));
    state.place = {1, 0, 0, 1, state.place.e, state.place.f};
    return state;
  }

  // For a shape that no element of its own can show.
  void AsPath(ObjectState state, std::string_view noteName, const std::string& note) {
    state.source = nullptr;
    Path(state, noteName, note);
  }

  void Path(const ObjectState& state, std::string_view noteName = {},
            const std::string& note = {}) {
    out_ += "<path";
    if (!note.empty()) Attribute(noteName, note);
    Description(state);
    // What Inkscape combines keeps the style, and would get a hole where two shapes overlap. So
    // only those with holes tell the rule there. When it unites them with others, it may fill all
    // by winding, so the holes turn against their outline.
    CurveRef curve = state.curve;
    if (HasHolesOrCrossings(*curve, workOnHoles_)) {
      style_ = "fill-rule:evenodd";
      curve = WithTurnedHoles(curve);
    }
    out_ += " d=\"";
    AppendPathData(out_, *curve, &corner_);
    out_ += '"';
    const std::string types = NodeTypesOf(*curve);
    if (!types.empty()) Attribute("sodipodi:nodetypes", types);
    out_ += " fill-rule=\"evenodd\"";
    Style(state);
    out_ += "/>\n";
  }

  // The first path stays, since texts run along it. The note must still fit when another program
  // has changed the curve, so it names no single paths, and tells of nothing that can't come back.
  CurveRef WithTurnedHoles(const CurveRef& curve) {
    if (!TurnAlike(*curve)) return curve;
    const std::vector<bool> holes = HolesOf(*curve, workOnHoles_);
    if (std::ranges::find(holes, !holes[0]) == holes.end()) return curve;
    auto turned = std::make_shared<CurveData>(*curve);
    ReversePaths(*turned, holes, !holes[0]);
    const bool isMerged = std::ranges::any_of(turned->paths, [](const CurvePath& path) {
      return Distance(path.nodes.front().position, path.nodes.back().position) < kSameNode;
    });
    if (isMerged || HolesOf(*turned, workOnHoles_) != holes || workOnHoles_ <= 0) return curve;
    Attribute("data-turned", holes[0] ? "outlines" : "holes");
    return turned;
  }

  void Rectangle(const ObjectState& state, const RectangleSource& rectangle,
                 const std::string& note = {}) {
    if (HasStretchedLine(state)) {
      const Affine& place = state.place;
      const std::string own = RectangleNote(rectangle, place);
      if (rectangle.radius > 0 || !IsAlongAxes(place)) return AsPath(state, "data-rectangle", own);
      const RectangleSource seen{rectangle.width * place.a, rectangle.height * place.d};
      return Rectangle(Unstretched(state, seen), seen, own);
    }
    out_ += "<rect";
    if (!note.empty()) Attribute("data-rectangle", note);
    Description(state);
    Position(state.place, "x", "y", rectangle.height);
    Attribute("width", rectangle.width);
    Attribute("height", rectangle.height);
    if (rectangle.radius > 0) Attribute("rx", rectangle.radius);
    ExactOutline(state);
    Style(state);
    out_ += "/>\n";
  }

  void Ellipse(const ObjectState& state, const EllipseSource& ellipse,
               const std::string& note = {}) {
    if (ellipse.sweep > 0 || HasStretchedLine(state)) {
      const Affine& place = state.place;
      const std::string own = EllipseNote(ellipse, place);
      if (ellipse.sweep > 0 || !IsAlongAxes(place)) return AsPath(state, "data-pie", own);
      const EllipseSource seen{ellipse.rx * place.a, ellipse.ry * place.d};
      return Ellipse(Unstretched(state, seen), seen, own);
    }
    out_ += "<ellipse";
    if (!note.empty()) Attribute("data-pie", note);
    Description(state);
    Position(state.place, "cx", "cy", 0);
    Attribute("rx", ellipse.rx);
    Attribute("ry", ellipse.ry);
    ExactOutline(state);
    Style(state);
    out_ += "/>\n";
  }

  void Text(const ObjectState& state, const TextSource& text) {
    out_ += "<text xml:space=\"preserve\"";
    AppendNumber(style_ = "line-height:", kLinePitch);
    Look("fill-rule", "nonzero");
    Description(state);
    Upright(state.place);
    const double size = text.points * kPoint;
    if (text.font.empty()) {
      Attribute("data-font", "none");  // Older versions wrote no note, and showed another font.
    } else {
      Attribute("font-family", QuotedFamilies(text.font));
    }
    Attribute("font-size", size);
    AppendNumber(style_ += ";font-size:", size);  // Inkscape's extensions look for it there.
    style_ += "px";
    Attribute("data-points", text.points);
    if (ParagraphOf(state)) {
      Attribute("data-frame", FrameNote(text));
      Attribute("data-text", text.text);
    }
    if (text.weight == 700) {
      Attribute("font-weight", "bold");
    } else if (text.weight != 400) {
      Attribute("font-weight", static_cast<double>(text.weight));
    }
    if (!text.stretch.empty()) Attribute("font-stretch", text.stretch);
    if (!text.features.empty()) style_ += ";font-feature-settings:" + text.features;
    if (text.spacing != 0) Attribute("letter-spacing", text.spacing * size);
    if (text.wordSpacing != 0) Attribute("word-spacing", text.wordSpacing * size);
    if (!text.axes.empty()) style_ += ";font-variation-settings:" + AxesForSvg(text.axes);
    if (text.italic) Attribute("font-style", "italic");
    const std::string anchor = text.align == TextAlign::kLeft     ? ""
                               : text.align == TextAlign::kMiddle ? "middle"
                                                                  : "end";
    if (!anchor.empty()) Attribute("text-anchor", anchor);
    const std::vector<std::string> lines = ShownLines(text);
    const bool runsLeft = text.run == TextRun::kLeft;
    if (runsLeft || (text.run == TextRun::kRight && std::ranges::any_of(lines, BeginsToLeft)))
      Attribute("direction", runsLeft ? "rtl" : "ltr");
    Style(state);
    out_ += '>';
    double baseLine = 0;
    for (const std::string& line : lines) {
      out_ += "<tspan sodipodi:role=\"line\" x=\"0\"";
      Attribute("y", baseLine);
      if (runsLeft || (text.run == TextRun::kAsFirstWord && BeginsToLeft(line))) {
        const std::string_view side = text.align == TextAlign::kLeft     ? "end"
                                      : text.align == TextAlign::kMiddle ? "middle"
                                                                         : "start";
        Attribute("style", "direction:rtl;unicode-bidi:isolate;text-anchor:" + std::string(side));
      } else if (!anchor.empty()) {
        Attribute("style", "text-anchor:" + anchor);
      }
      out_ += '>';
      AppendEscaped(out_, line);
      out_ += "</tspan>";
      baseLine += kLinePitch * size;
    }
    out_ += "</text>\n";
  }

  void Picture(const ObjectState& state, const PictureSource& picture) {
    const auto shared = sharedPictures_.find(state.source.get());
    out_ += shared == sharedPictures_.end() ? "<image" : "<use";
    Description(state);
    Upright(state.place);
    if (shared == sharedPictures_.end()) {
      PictureData(picture);
    } else {
      Attribute("xlink:href", "#" + shared->second);
    }
    ExactOutline(state);
    Style(state);
    out_ += "/>\n";
  }

  void PictureData(const PictureSource& picture) {
    Attribute("y", -picture.height);
    Attribute("width", picture.width);
    Attribute("height", picture.height);
    if (const auto size = SizeOfPicture(picture.bytes); size && IsShownSharp(*size)) {
      out_ += " image-rendering=\"optimizeSpeed\" style=\"image-rendering:pixelated\"";
    }
    const std::string& bytes = PackedPicture(picture);
    ((out_ += " preserveAspectRatio=\"none\" xlink:href=\"data:") += MediaTypeOf(bytes)) +=
        ";base64,";
    const QByteArray base64 =
        QByteArray::fromRawData(bytes.data(), static_cast<qsizetype>(bytes.size())).toBase64();
    out_.append(base64.data(), static_cast<std::size_t>(base64.size()));
    out_ += '"';
  }

  // Copies of a picture share its file, here as in the drawing.
  void SharedPictures() {
    std::vector<const ShapeSource*> pictures;  // as often as they are shown
    for (const ShapeId page : drawing_.Children(drawing_.Root())) {
      for (const ShapeId layer : drawing_.Children(page)) {
        for (const ShapeId id : drawing_.WithMembers(layer)) {
          const ObjectState& state = drawing_.State(id);
          if (state.type == VGShapeType::Bitmap) pictures.push_back(state.source.get());
        }
      }
    }
    PackAll({pictures.begin(), pictures.end()});
    std::unordered_map<const ShapeSource*, int> uses;
    for (const ShapeSource* picture : pictures) {
      if (++uses[picture] != 2) continue;
      if (sharedPictures_.empty()) out_ += "<defs>\n";
      const std::string name = "picture-" + std::to_string(sharedPictures_.size() + 1);
      sharedPictures_.emplace(picture, name);
      out_ += "<image";
      Attribute("id", name);
      PictureData(std::get<PictureSource>(*picture));
      out_ += "/>\n";
    }
    if (!sharedPictures_.empty()) out_ += "</defs>\n";
  }

  // A drawing may hold hundreds of portraits, and each needs up to 600 MB while it is packed.
  static void PackAll(const std::set<const ShapeSource*>& pictures) {
    constexpr int kAtOnce = 4;
    const std::vector<const ShapeSource*> all(pictures.begin(), pictures.end());
    for (int first = 0; first < std::ssize(all); first += kAtOnce) {
      ForAll(std::min(kAtOnce, static_cast<int>(std::ssize(all)) - first), [&](int i) {
        PackedPicture(std::get<PictureSource>(*all[static_cast<std::size_t>(first + i)]));
      });
    }
  }

  const Drawing& drawing_;
  std::string out_;
  std::string style_;  // of the shape that is being written
  ShapeId current_ = kNoShape;
  SvgCorner corner_{Decimal(0), Decimal(0)};  // of the page that is being written
  std::int64_t workOnHoles_ = 20'000'000;
  int depth_ = 0;  // how deep the groups are nested
  std::unordered_map<const ShapeSource*, std::string> sharedPictures_;  // to their ids
  struct Marker {
    double base = 0;  // from the tip, in widths of the outline
    IVGColor color;
  };
  std::map<std::string, Marker> arrowheads_;  // by their ids
  int clips_ = 0;
};

}  // namespace

std::string WriteSvg(const Drawing& drawing) { return SvgWriter(drawing).Write(); }

bool IsFromWriteSvg(std::string_view bytes) { return bytes.starts_with(kHead); }
