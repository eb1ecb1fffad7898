// Reads drawings and clipboard files of CorelDRAW with the library that knows them.
#include <libcdr/libcdr.h>
#include <librevenge-stream/librevenge-stream.h>
#include <librevenge/librevenge.h>

#include <algorithm>
#include <cmath>
#include <deque>
#include <span>

#include "base/Units.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/PathBuilder.h"
#include "curves/Winding.h"
#include "drawing/Outlines.h"
#include "drawing/Paint.h"
#include "drawing/Pictures.h"
#include "drawing/files/CdrStream.h"
#include "drawing/files/CmxWrite.h"
#include "drawing/files/Files.h"
#include "drawing/files/FilledPaths.h"
#include "drawing/files/FontNotes.h"
#include "drawing/files/Holder.h"
#include "drawing/files/LeftOut.h"
#include "drawing/files/svg/SvgPlace.h"
#include "drawing/files/svg/SvgStyle.h"

namespace {

using librevenge::RVNGPropertyList;
using librevenge::RVNGPropertyListVector;
using librevenge::RVNGString;

// Ignores the calls that the library never makes, or for which a drawing has no place.
class SilentPainter : public librevenge::RVNGDrawingInterface {
 public:
  void startDocument(const RVNGPropertyList&) override {}
  void endDocument() override {}
  void setDocumentMetaData(const RVNGPropertyList&) override {}
  void defineEmbeddedFont(const RVNGPropertyList&) override {}
  void endPage() override {}
  void startMasterPage(const RVNGPropertyList&) override {}
  void endMasterPage() override {}
  void startEmbeddedGraphics(const RVNGPropertyList&) override {}
  void endEmbeddedGraphics() override {}
  void drawRectangle(const RVNGPropertyList&) override {}
  void drawEllipse(const RVNGPropertyList&) override {}
  void drawPolygon(const RVNGPropertyList&) override {}
  void drawPolyline(const RVNGPropertyList&) override {}
  void drawConnector(const RVNGPropertyList&) override {}
  void startTableObject(const RVNGPropertyList&) override {}
  void openTableRow(const RVNGPropertyList&) override {}
  void closeTableRow() override {}
  void openTableCell(const RVNGPropertyList&) override {}
  void closeTableCell() override {}
  void insertCoveredTableCell(const RVNGPropertyList&) override {}
  void endTableObject() override {}
  void insertField(const RVNGPropertyList&) override {}
  void openOrderedListLevel(const RVNGPropertyList&) override {}
  void openUnorderedListLevel(const RVNGPropertyList&) override {}
  void closeOrderedListLevel() override {}
  void closeUnorderedListLevel() override {}
  void openListElement(const RVNGPropertyList&) override {}
  void closeListElement() override {}
  void defineParagraphStyle(const RVNGPropertyList&) override {}
  void defineCharacterStyle(const RVNGPropertyList&) override {}
  void closeSpan() override {}
  void openLink(const RVNGPropertyList&) override {}
  void closeLink() override {}
};

std::string TextOf(const RVNGPropertyList& properties, const char* name) {
  return properties[name] ? properties[name]->getStr().cstr() : "";
}

double NumberOf(const RVNGPropertyList& properties, const char* name) {
  const double number = properties[name] ? properties[name]->getDouble() : 0;
  return std::isfinite(number) ? number : 0;
}

double MillimetresIn(const RVNGPropertyList& properties, const char* name) {
  const double number = NumberOf(properties, name);
  if (!properties[name]) return 0;
  switch (properties[name]->getUnit()) {
    case librevenge::RVNG_POINT:
      return number * kPoint;
    case librevenge::RVNG_TWIP:
      return number * kPoint / 20;
    default:
      return number * kInch;
  }
}

TNodeSimple PointOf(const RVNGPropertyList& properties, const char* x, const char* y) {
  return {MillimetresIn(properties, x), MillimetresIn(properties, y)};
}

// The library closes such paths itself only when it sees them whole.
void CloseWhereEndsMeet(CurveData& curve) {
  for (int i = 0; i < std::ssize(curve.paths); ++i) {
    const CurvePath& path = curve.paths[static_cast<std::size_t>(i)];
    if (path.nodes.front().position == path.nodes.back().position) SetClosed(curve, i, true);
  }
}

bool IsNear(double a, double b, double factor) { return a < b * factor && b < a * factor; }

double AreaWithin(const CurveData& curve) {
  const TNodeSimple centre = BoxOf(curve).Centre();
  double area = 0;
  for (const CurvePath& path : curve.paths) {
    for (int i = 0; i < path.SegmentCount(); ++i) area += AreaSweptBy(SegmentOf(path, i), centre);
  }
  return std::abs(area);
}

class DrawingPainter : public SilentPainter {
 public:
  // `cdr` is missing when the file is a CMX file.
  DrawingPainter(Drawing& drawing, const CdrStream* cdr, std::span<const CmxSequel> sequels,
                 TNodeSimple shift)
      : drawing_(drawing), cdr_(cdr), sequels_(sequels), shift_(shift) {
    if (!cdr_) return;
    for (const std::string_view what : cdr_->PassedOver()) leftOut_.Add(what);
  }

  int Pages() const { return pages_; }
  std::string LeftOutSentence() {
    if (cdr_ && texts_ < cdr_->Texts()) leftOut_.Add("some texts");
    return leftOut_.Sentence();
  }

  void startPage(const RVNGPropertyList& properties) override {
    const TNodeSimple size = PointOf(properties, "svg:width", "svg:height");
    const TRectDbl box = IsPageSide(size.X) && IsPageSide(size.Y) ? TRectDbl{0, size.Y, size.X, 0}
                                                                  : TRectDbl{0, 297, 210, 0};
    fromFile_ = {1, 0, 0, -1, shift_.X, box.Top + shift_.Y};
    ShapeId page = drawing_.Children(drawing_.Root()).back();
    if (pages_++ == 0) {  // a new drawing has its first page already
      drawing_.Change(page).page = box;
    } else {
      page = drawing_.AddPage(box);
    }
    holders_.clear();
    holders_.push_back({drawing_.Children(page)[0], {}, nullptr});
  }

  // The library reports groups as layers, and the real layers not at all.
  void startLayer(const RVNGPropertyList&) override {
    if (holders_.empty()) return;
    Holder group;
    group.state.type = VGShapeType::Group;
    group.outer = &holders_.back();
    holders_.push_back(std::move(group));
  }
  void endLayer() override {
    if (holders_.size() > 1) holders_.pop_back();
  }
  void openGroup(const RVNGPropertyList& properties) override { startLayer(properties); }
  void closeGroup() override { endLayer(); }

  void setStyle(const RVNGPropertyList& properties) override {
    ahead_ = nullptr;
    fill_ = {};
    const std::string fill = TextOf(properties, "draw:fill");
    isFilled_ = !fill.empty() && fill != "none";
    if (fill == "solid") {
      fill_ = {VGFillType::Uniform, ColorOf(properties, "draw:fill-color")};
    } else if (fill == "gradient") {
      leftOut_.Add("gradients");
      fill_ = {VGFillType::Uniform, GradientColor(properties)};
    } else if (isFilled_) {
      leftOut_.Add("patterns");
    }
    if (properties["draw:opacity"]) leftOut_.Add("transparency");
    outline_ = {};
    const std::string stroke = TextOf(properties, "draw:stroke");
    if (stroke.empty() || stroke == "none") {
      outline_.type = VGOutlineType::None;
      return;
    }
    if (stroke == "dash") leftOut_.Add("dashes");
    outline_.width = std::max(0.0, MillimetresIn(properties, "svg:stroke-width"));
    outline_.color = ColorOf(properties, "svg:stroke-color");
    if (TextOf(properties, "svg:stroke-linecap") == "round") outline_.cap = VGCap::Round;
    if (TextOf(properties, "svg:stroke-linecap") == "square") outline_.cap = VGCap::Square;
    if (TextOf(properties, "svg:stroke-linejoin") == "round") outline_.join = VGJoin::Round;
    if (TextOf(properties, "svg:stroke-linejoin") == "bevel") outline_.join = VGJoin::Bevel;
  }

  void drawPath(const RVNGPropertyList& properties) override {
    const RVNGPropertyListVector* steps = properties.child("svg:d");
    if (!steps) return;
    const CmxSequel before = sequel_;
    sequel_ = curves_ < sequels_.size() ? sequels_[curves_] : CmxSequel::kNone;
    ++curves_;
    if (before == CmxSequel::kNone) path_ = PathBuilder(fromFile_);
    for (unsigned long i = before == CmxSequel::kSamePath ? 1 : 0; i < steps->count(); ++i) {
      Draw((*steps)[i], path_);
    }
    if (sequel_ != CmxSequel::kNone) return;
    CurveData curve = path_.Take();
    if (before != CmxSequel::kNone) CloseWhereEndsMeet(curve);
    AddCurve(std::move(curve));
  }

  // A picture comes right after the path to which it is trimmed. That path is mostly unseen.
  void drawGraphicObject(const RVNGPropertyList& properties) override {
    const CurveRef frame = std::exchange(ahead_, nullptr);
    const librevenge::RVNGBinaryData data(TextOf(properties, "office:binary-data").c_str());
    std::string bytes(reinterpret_cast<const char*>(data.getDataBuffer()), data.size());
    const TNodeSimple size = PointOf(properties, "svg:width", "svg:height");
    if (!SizeOfPicture(bytes) || !(size.X > 0 && size.Y > 0)) {
      return leftOut_.Add("pictures of unknown kinds");
    }
    if (!FitsIntoMemory(bytes, /*halved=*/true)) {
      leftOut_.Add("pictures too large for this computer's memory");
    }
    const ShapeId picture =
        AddSource(VGShapeType::Bitmap, PictureSource{std::move(bytes), size.X, size.Y}, properties,
                  {0, size.Y}, size);
    if (!cdr_ || !frame || picture == kNoShape) return;
    constexpr double kNearlyWhole = 0.999;
    if (AreaWithin(*frame) < kNearlyWhole * AreaWithin(*drawing_.State(picture).curve)) {
      leftOut_.Add("the trimming of pictures");
    }
    if (unseen_ != kNoShape) drawing_.Remove(unseen_);
  }

  void startTextObject(const RVNGPropertyList& properties) override {
    frame_ = properties;
    text_ = {};
    textColor_ = {};
    paragraphs_ = 0;
    alignsDiffer_ = false;
  }
  void openParagraph(const RVNGPropertyList& properties) override {
    if (paragraphs_++ > 0) text_.text += '\r';
    const std::string align = TextOf(properties, "fo:text-align");
    align_ = align == "center"                    ? TextAlign::kMiddle
             : align == "end" || align == "right" ? TextAlign::kRight
                                                  : TextAlign::kLeft;
  }
  void closeParagraph() override {}
  void openSpan(const RVNGPropertyList& properties) override {
    if (!text_.text.empty()) {  // a text has one font here: that of its first letters
      const std::string font = TextOf(properties, "style:font-name");
      if (font != text_.font) leftOut_.Add("changes of the font within a text");
      return;
    }
    text_.font = TextOf(properties, "style:font-name");
    const double points = MillimetresIn(properties, "fo:font-size") / kPoint;
    if (points > 0) text_.points = points;
    text_.weight = TextOf(properties, "fo:font-weight") == "bold" ? 700 : 400;
    text_.italic = TextOf(properties, "fo:font-style") == "italic";
    textColor_ = ColorOf(properties, "fo:color");
  }
  void insertText(const RVNGString& text) override {
    const bool isFirst = text_.text.find_first_not_of(" \r") == text_.text.npos;
    if (isFirst) text_.align = align_;
    alignsDiffer_ = alignsDiffer_ || align_ != text_.align;
    text_.text += text.cstr();
  }
  void insertSpace() override { text_.text += ' '; }
  void insertTab() override { text_.text += ' '; }
  void insertLineBreak() override { text_.text += '\r'; }
  void endTextObject() override {
    ++texts_;
    if (text_.text.find_first_not_of(" \r") == text_.text.npos) return;
    const TRectDbl ink = BoxOf(TextOutline(text_));
    if (ink.IsEmpty()) return;
    const TNodeSimple size = PointOf(frame_, "svg:width", "svg:height");
    const TNodeSimple start = StartOfText(ink, size, fonts_.Check(text_));
    fill_ = {VGFillType::Uniform, textColor_};
    AddSource(VGShapeType::Text, text_, frame_, start, size);
  }

 private:
  static IVGColor ColorOf(const RVNGPropertyList& properties, const char* name) {
    return ReadSvgColor(TextOf(properties, name)).value_or(IVGColor());
  }

  // A gradient is shown in the mean of its first and last colour.
  static IVGColor GradientColor(const RVNGPropertyList& properties) {
    IVGColor first = ColorOf(properties, "draw:start-color");
    IVGColor last = ColorOf(properties, "draw:end-color");
    const RVNGPropertyListVector* stops = properties.child("svg:linearGradient");
    if (stops && stops->count() > 0) {
      first = ColorOf((*stops)[0], "svg:stop-color");
      last = ColorOf((*stops)[stops->count() - 1], "svg:stop-color");
    }
    return IVGColor::Rgb((first.Red() + last.Red()) / 2, (first.Green() + last.Green()) / 2,
                         (first.Blue() + last.Blue()) / 2);
  }

  // The library tells no more of a text than an upright box: as high as the letters and twice as
  // wide, with the letters to the left, in the middle or to the right. Of a paragraph it is the
  // frame.
  TNodeSimple StartOfText(const TRectDbl& ink, TNodeSimple box, bool hasItsFont) {
    const double width = box.X / 2;
    // A stroke or a dot may be twice as large in another font.
    const double spare = 0.3 * text_.points * kPoint;
    const bool fits = IsNear(box.Y + spare, ink.Height() + spare, hasItsFont ? 1.05 : 1.2) &&
                      IsNear(width + spare, ink.Width() + spare, hasItsFont ? 1.05 : 1.6);
    if (!fits || alignsDiffer_) leftOut_.Add("the place, turn and width of texts");

    const double share = ShareBefore(text_.align);
    const double left = share * (box.X - ink.Width()) - ink.Left;
    if (!fits && cdr_ && cdr_->HasParagraphs()) {
      constexpr double kAscent = 0.9;  // from the frame to the first base line, in font sizes
      return {left, kAscent * text_.points * kPoint};
    }
    const TNodeSimple middle{share * width + width / 2, box.Y / 2};
    return {fits ? left : middle.X - ink.Centre().X, middle.Y + ink.Centre().Y};
  }

  static void Draw(const RVNGPropertyList& step, PathBuilder& path) {
    const std::string action = TextOf(step, "librevenge:path-action");
    const TNodeSimple end = PointOf(step, "svg:x", "svg:y");
    const TNodeSimple control = PointOf(step, "svg:x1", "svg:y1");
    if (action == "M") {
      path.MoveTo(end);
    } else if (action == "L") {
      path.LineTo(end);
    } else if (action == "C") {
      path.CurveTo(control, PointOf(step, "svg:x2", "svg:y2"), end);
    } else if (action == "Q") {
      path.QuadraticTo(control, end);
    } else if (action == "A") {
      path.ArcTo(MillimetresIn(step, "svg:rx"), MillimetresIn(step, "svg:ry"),
                 NumberOf(step, "librevenge:rotate"), NumberOf(step, "librevenge:large-arc") != 0,
                 NumberOf(step, "librevenge:sweep") != 0, end);
    } else if (action == "Z") {
      path.Close();
    }
  }

  void AddCurve(CurveData curve) {
    // CorelDRAW keeps a fill for open lines, but doesn't show it.
    const bool isLine = cdr_ && std::ranges::none_of(curve.paths, &CurvePath::closed);
    const bool isFilled = isFilled_ && !isLine;
    const bool isOutlined = outline_.type != VGOutlineType::None;
    ObjectState state;
    if (isFilled) state.fill = fill_;
    state.outline = outline_;
    if (state.fill.type != VGFillType::None) CloseFilledPaths(curve, isOutlined);
    if (curve.paths.empty()) return;
    for (CurvePath& one : curve.paths) FindSmoothNodes(one);
    ahead_ = state.curve = std::make_shared<CurveData>(std::move(curve));
    // What is unseen must not be cut. It stays where the library may have hidden its fill.
    const bool isUnseen = cdr_ && !isFilled && !isOutlined;
    if (isUnseen && !cdr_->HasHiddenFills()) return;
    const ShapeId added = Add(std::move(state));
    unseen_ = isUnseen ? added : kNoShape;
  }

  // `origin` is where the source begins in its frame, y down. The frame is mirrored and turned
  // about its centre.
  ShapeId AddSource(VGShapeType type, ShapeSource source, const RVNGPropertyList& frame,
                    TNodeSimple origin, TNodeSimple size) {
    const TNodeSimple corner = PointOf(frame, "svg:x", "svg:y");
    const TNodeSimple centre = corner + size * 0.5;
    const double turn = Radians(NumberOf(frame, "librevenge:rotate"));
    const double cosine = std::cos(turn), sine = std::sin(turn);
    const TNodeSimple start = corner + origin - centre;
    const double across = TextOf(frame, "draw:mirror-horizontal") == "true" ? -1 : 1;
    const double along = TextOf(frame, "draw:mirror-vertical") == "true" ? -1 : 1;
    ObjectState state;
    state.type = type;
    state.place = fromFile_ * Affine{1, 0, 0, 1, centre.X, centre.Y} *
                  Affine{cosine, sine, -sine, cosine, 0, 0} * Affine{across, 0, 0, along, 0, 0} *
                  Affine{1, 0, 0, -1, start.X, start.Y};
    state.rotation = -NumberOf(frame, "librevenge:rotate");
    state.curve = std::make_shared<CurveData>(Mapped(OutlineOf(source), state.place));
    state.source = std::make_shared<ShapeSource>(std::move(source));
    state.outline.type = VGOutlineType::None;
    if (type == VGShapeType::Text) state.fill = fill_;
    return Add(std::move(state));
  }

  ShapeId Add(ObjectState state) {
    if (holders_.empty()) return kNoShape;
    if (!IsWithinReach(*state.curve)) {
      leftOut_.Add("shapes that lie too far away");
      return kNoShape;
    }
    const ShapeId holder = holders_.back().Place(drawing_);
    return drawing_.Add(std::move(state), holder);
  }

  Drawing& drawing_;
  const CdrStream* cdr_;
  std::span<const CmxSequel> sequels_;
  TNodeSimple shift_;
  std::size_t curves_ = 0;               // that the library has reported
  CmxSequel sequel_ = CmxSequel::kNone;  // of the last one
  PathBuilder path_{Affine{}};           // of the shape being read
  LeftOut leftOut_;
  FontNotes fonts_{leftOut_};
  int pages_ = 0;
  Affine fromFile_;
  std::deque<Holder> holders_;  // the layer and the open groups
  FillStyle fill_;
  bool isFilled_ = false;      // also where the fill can't be shown
  CurveRef ahead_;             // the last curve since the style was set
  ShapeId unseen_ = kNoShape;  // the last shape, if it may be unseen
  OutlineStyle outline_;
  RVNGPropertyList frame_;  // of the text being read
  TextSource text_;
  IVGColor textColor_;
  int texts_ = 0;  // that the library has reported
  int paragraphs_ = 0;
  TextAlign align_ = TextAlign::kLeft;  // of the present paragraph
  bool alignsDiffer_ = false;           // within the text
};

template <class Document>
ReadDrawing Parse(librevenge::RVNGInputStream& file, const CdrStream* cdr,
                  std::span<const CmxSequel> sequels = {}, TNodeSimple shift = {}) {
  auto drawing = std::make_unique<Drawing>();
  const Operation operation(*drawing, "Open");
  DrawingPainter painter(*drawing, cdr, sequels, shift);
  file.seek(0, librevenge::RVNG_SEEK_SET);
  bool isWhole = false;
  try {
    isWhole = Document::parse(&file, &painter);
  } catch (const std::bad_alloc&) {
  }
  if (!isWhole || painter.Pages() == 0) {
    throw HostError("The file is damaged, or of a version that can't be read.");
  }
  return {std::move(drawing), painter.LeftOutSentence()};
}

ReadDrawing ParseCdr(CdrStream& file, std::string_view bytes) {
  try {
    return Parse<libcdr::CDRDocument>(file, &file);
  } catch (const HostError&) {
    const std::string ofX4 = file.WithFillsOfX3();
    if (!ofX4.empty()) {
      CdrStream retry(ofX4);
      return Parse<libcdr::CDRDocument>(retry, &retry);
    }
    librevenge::RVNGStringStream unprepared(reinterpret_cast<const unsigned char*>(bytes.data()),
                                            static_cast<unsigned int>(bytes.size()));
    return Parse<libcdr::CDRDocument>(unprepared, &file);
  }
}

// Files from the clipboard have a page as large as what is on it. When that page doesn't begin at
// the origin, the library puts the shapes beside it.
TNodeSimple WayOntoPage(const Drawing& drawing) {
  const ShapeId page = drawing.Children(drawing.Root())[0];
  const TRectDbl& frame = drawing.State(page).page;
  TRectDbl box = TRectDbl::Empty();
  for (const PaintedShape& shape : PaintingOrder(drawing, page)) box.Grow(shape.box);
  constexpr double kSame = 1;  // mm
  const bool isFull = std::abs(box.Width() - frame.Width()) < kSame &&
                      std::abs(box.Height() - frame.Height()) < kSame;
  return isFull ? frame.Centre() - box.Centre() : TNodeSimple{};
}

// Newer files are archives. The library doesn't know one that was cut short.
bool IsCorelArchive(std::string_view bytes) {
  const std::string_view start = bytes.substr(0, 100);
  return start.starts_with("PK") &&
         (start.find("vnd.corel") != start.npos || start.find("content/") != start.npos);
}

}  // namespace

ReadDrawing ReadCorelFile(std::string_view bytes) {
  CdrStream file(bytes);
  if (IsCorelArchive(bytes) || libcdr::CDRDocument::isSupported(&file))
    return ParseCdr(file, bytes);
  if (!libcdr::CMXDocument::isSupported(&file)) {
    throw HostError(
        "Only SVG and CorelDRAW files open here: open this one in Inkscape, and save it there as "
        "Inkscape SVG.");
  }
  const std::vector<CmxSequel> sequels = SequelsIn(bytes);
  ReadDrawing read = Parse<libcdr::CMXDocument>(file, nullptr, sequels);
  const TNodeSimple way = WayOntoPage(*read.drawing);
  if (way == TNodeSimple{}) return read;
  return Parse<libcdr::CMXDocument>(file, nullptr, sequels, way);
}
