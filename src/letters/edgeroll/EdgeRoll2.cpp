#include "letters/edgeroll/EdgeRoll2.h"

#include <numbers>
#include <ranges>

#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "curves/Contours.h"
#include "letters/strips/EdgeRoll.h"
#include "letters/Strokes.h"
#include "model/Corner.h"

namespace letters::older {

namespace {

const IVGColor kRed = IVGColor::Rgb(255, 0, 0), kBlue = IVGColor::Rgb(0, 0, 255);
const IVGColor kGreen = IVGColor::Rgb(0, 100, 0);

struct Outline {
  TZelkOnePath path;
  TZelkOnePath development;  // The strip follows this line. It may have no segments.
};

// The middle of the material, which starts and runs as the outline does.
TZelkOnePath MiddleLine(const TZelkOnePath& outline, const TEdgeRoll2Parameters& parameters) {
  const bool outer = outline.Area() > 0;
  const bool inside = outer == (parameters.MaterialMethod == StripPlace::kUnderFace);
  const std::vector<CurveData> contours =
      ContoursOf(DataOf(outline), inside ? VGSide::Inside : VGSide::Outside,
                 parameters.MaterialThickness / 2, VGCorner::Square);
  if (contours.empty() || contours.front().paths.size() != 1) return {};
  const CurvePath& contour = contours.front().paths.front();
  const auto nearest = std::ranges::min_element(contour.nodes, {}, [&](const CurveNode& node) {
    return SquaredDistance(node.position, outline.Segment[0].StartNode);
  });
  TZelkOnePath line = ModelOf(contour);
  SetFirstNode(line, static_cast<int>(nearest - contour.nodes.begin()));
  if ((line.Area() > 0) != outer) line.ReverseDirection();
  return line;
}

// Adds the group as one shape if it is a letter whose strokes overlap.
Strokes AddStrokes(TZelkShapes& shapes, const IVGShape& group) {
  for (const IVGShape& member : group.Members()) {
    if (member.Type() == VGShapeType::Group || member.Type() == VGShapeType::Bitmap)
      return Strokes::kApart;
  }
  TZelkShapes letter;
  AddShapeFromCDR(letter, group);
  const Strokes strokes = JoinStrokes(letter.Shape.front());
  if (strokes == Strokes::kJoined) shapes.AddShape(std::move(letter.Shape.front()));
  return strokes;
}

// Holes are looked for in each curve by itself, also inside a group. Returns whether outlines of
// one letter cross.
bool AddLetters(TZelkShapes& shapes, const IVGShape& shape) {
  if (shape.Type() == VGShapeType::Bitmap) return false;
  if (shape.Type() != VGShapeType::Group) {
    AddShapeFromCDR(shapes, shape);
    return JoinStrokes(shapes.Shape.back()) == Strokes::kCrossing;
  }
  const Strokes strokes = AddStrokes(shapes, shape);
  if (strokes == Strokes::kJoined) return false;
  bool cross = strokes == Strokes::kCrossing;
  for (const IVGShape& member : shape.Members()) cross |= AddLetters(shapes, member);
  return cross;
}

std::vector<Outline> ReadEdgeRoll2Shapes(const TEdgeRoll2Parameters& parameters, bool& cross) {
  TZelkShapes shapes;
  for (const IVGShape& shape : ActiveDocument().Selection()) cross |= AddLetters(shapes, shape);
  if (parameters.Features != Feature::kNone) OrientEdgeRollPaths(shapes);
  std::vector<Outline> outlines;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      if (path.Length() == 0) continue;
      outlines.push_back(
          {path, parameters.UseMaterialThickness() ? MiddleLine(path, parameters) : path});
    }
  }
  return outlines;
}

// Without a flange, lengths and angles are those of the curves themselves.
flat::TSegmentsOrder BuildEdgeRoll2Sections(TZelkOnePath line,
                                            const TEdgeRoll2Parameters& parameters) {
  for (int node = 1; node <= line.SegmentCount(); ++node) {
    const bool bends = TurnsMoreThan(parameters.THAngle, AngleAt(line, node));
    SetMark(line, node, bends ? kBendNode : kPlainNode);
  }
  if (parameters.CreateFlange()) return flat::BuildFlatSections(line, parameters.FlangeTolerance);
  const auto allowance = [&](double angle) {
    const bool corner = std::abs(angle) < 0.98 * std::numbers::pi;
    if (!corner || !parameters.UseMaterialThickness()) return 0.0;
    return std::abs(parameters.MaterialThickness / 2 / std::tan(angle / 2));
  };
  flat::TSegmentsOrder sections = flat::BuildFlatSections(line);
  for (flat::TSegmentsOrderOne& section : sections) {
    section.startAngle = AngleAt(line, section.StartSegment);
    section.endAngle = AngleAt(line, section.EndSegment + 1);
    section.length = allowance(section.startAngle) + allowance(section.endAngle);
    for (int i = section.StartSegment; i <= section.EndSegment; ++i)
      section.length += line.Segment[i].LengthFromCDR;
  }
  return sections;
}

// Where the outlines were turned to one direction, outer contours are blue and holes red.
std::optional<IVGShape> DrawEdgeRoll2OutlineCopy(const Outline& outline, bool oriented) {
  const std::optional<IVGShape> copy = CreateShapeInDocument(outline.path);
  if (copy && oriented && outline.development.Closed())
    copy->Outline().SetColor(outline.path.Area() > 0 ? kBlue : kRed);
  return copy;
}

IVGShape CreateLetters(const std::string& text, double points, const IVGColor& color) {
  const IVGShape letters = ActiveDocument().ActiveLayer().CreateText(0, 0, text, "Arial", points);
  letters.ConvertToCurves();
  letters.Fill().SetColor(color);
  return letters;
}

IVGShape CreateEdgeRoll2SectionMark(std::size_t number, double size, TNodeSimple centre) {
  const IVGShape disc = ActiveDocument().ActiveLayer().CreateEllipse(centre.X, centre.Y, size / 2);
  disc.Outline().SetWidth(size / 100);
  disc.Fill().SetColor(IVGColor::Rgb(255, 255, 255));
  const IVGShape digits = CreateLetters(std::to_string(number), 500, kGreen);
  const TRectDbl box = digits.Box();
  const double scale = 0.6 * size / std::max(box.Width(), box.Height());
  digits.SetSize(box.Width() * scale, box.Height() * scale);
  digits.PutInside(disc);
  return disc;
}

// One strip in the making. Its methods count from the lower left corner of its body.
class StripDrawing {
 public:
  StripDrawing(const TEdgeRoll2Parameters& parameters, const TZelkOnePath& line, TNodeSimple corner)
      : parameters_(parameters),
        sections_(BuildEdgeRoll2Sections(line, parameters)),
        corner_(corner),
        overlap_(parameters.UseMaterialThickness() ? 0 : parameters.Overlap) {}

  IVGShape GroupEdgeRoll2Strip(const IVGShape& outlineCopy, double markSize) {
    DrawTexts(markSize);
    if (parameters_.CreateFlange()) {
      DrawEdgeRoll2FlangedStrip();
    } else {
      DrawEdgeRoll2Strip();
    }
    IVGShapeRange strip({outlineCopy, texts_.Group(), outlines_.Group()});
    if (bends_.Count() > 0) {
      const IVGShape bends = bends_.Group();
      bends.Outline().SetColor(kRed);
      strip.Add(bends);
    }
    return strip.Group();
  }

 private:
  void DrawTexts(double markSize) {
    constexpr double kPoints = 18, kBeforeLegend = 100;
    std::string legend;
    TNodeSimple start = corner_;
    for (std::size_t k = 0; k < sections_.size(); ++k) {
      texts_.Add(CreateEdgeRoll2SectionMark(k, markSize, sections_[k].Node.front()));
      texts_.Add(CreateEdgeRoll2SectionMark(k, markSize, {start.X, start.Y - markSize}));
      legend += LegendLine(k, sections_[k], parameters_.Units) + '\r';
      if (k > 0 && parameters_.Legend == LegendPlace::kAlsoInEdge) {
        const IVGColor& color = sections_[k].startAngle > 0 ? kRed : kBlue;
        AddAlongBend(CreateLetters(BendText(sections_[k - 1]), kPoints, color), start);
      }
      start.X += sections_[k].length;
    }
    const IVGShape block = CreateLetters(legend, kPoints, kGreen);
    block.SetPosition(start.X + kBeforeLegend, start.Y);
    texts_.Add(block);
  }

  // The text reads downwards, just right of the bend line.
  void AddAlongBend(const IVGShape& text, TNodeSimple foot) {
    const TNodeSimple start{foot.X, foot.Y + 0.9 * parameters_.Depth};
    const double width = 0.8 * parameters_.Depth;
    text.SetPosition(start.X, start.Y);
    text.SetSize(width, text.Box().Height() * width / text.Box().Width());
    text.Rotate(-90, start);
    texts_.Add(text);
  }

  void AddBendLine(TNodeSimple from, TNodeSimple to) {
    const TNodeSimple a = corner_ + from, b = corner_ + to;
    bends_.Add(layer_.CreateLine(a.X, a.Y, b.X, b.Y));
  }

  // Returns the length of the strip without its overlap.
  double AddBendLines() {
    double x = 0;
    for (const flat::TSegmentsOrderOne& section : sections_) {
      x += section.length;
      if (&section != &sections_.back() || overlap_ > 0)
        AddBendLine({x, 0}, {x, parameters_.Depth});
    }
    return x;
  }

  void AddRectangle(double from, double length) {
    const double left = corner_.X + from;
    outlines_.Add(
        layer_.CreateRectangle(left, corner_.Y + parameters_.Depth, left + length, corner_.Y));
  }

  void DrawEdgeRoll2Strip() {
    if (!parameters_.DrawRectangles) return AddRectangle(0, AddBendLines() + overlap_);
    double x = 0;
    for (const flat::TSegmentsOrderOne& section : sections_) {
      AddRectangle(x, section.length);
      x += section.length;
    }
    if (overlap_ > 0) AddRectangle(x, overlap_);
  }

  void DrawEdgeRoll2FlangedStrip() {
    const double depth = parameters_.Depth;
    const TNodeSimpleArr flange =
        FlangeProfile(sections_, parameters_.FlangeDepth, parameters_.FlangeIncreaseAngle);
    const double length = flange.back().X;
    const bool top = parameters_.FlangeDirection != FlangeSide::kBottom;
    const bool bottom = parameters_.FlangeDirection != FlangeSide::kTop;
    AddBendLines();
    if (bottom) AddBendLine({0, 0}, {length, 0});
    if (top) AddBendLine({0, depth}, {length, depth});

    const TNodeSimpleArr straight{flange.front()};
    TNodeSimpleArr corners;
    for (const TNodeSimple point : (top ? flange : straight) | std::views::reverse)
      corners.push_back({point.X, depth + point.Y});
    for (const TNodeSimple point : bottom ? flange : straight)
      corners.push_back({point.X, -point.Y});
    corners.insert(corners.end(), {{length + overlap_, 0}, {length + overlap_, depth}});
    TZelkOneCurve outline = flat::PolygonOf(std::move(corners));
    MoveBy(outline, corner_);
    outlines_.Add(layer_.CreateCurve(CurveOf(outline)));
  }

  const TEdgeRoll2Parameters& parameters_;
  const flat::TSegmentsOrder sections_;
  const TNodeSimple corner_;
  const double overlap_;
  const IVGLayer layer_ = ActiveDocument().ActiveLayer();
  IVGShapeRange texts_, outlines_, bends_;
};

}  // namespace

EdgeRoll2Report ApplyEdgeRoll2(const TEdgeRoll2Parameters& parameters, Progress& progress) {
  DocumentJob job(UndoName(), {.referencePoint = VGReferencePoint::BottomLeft});
  const TRectDbl selection = ActiveDocument().Selection().Box();
  EdgeRoll2Report report;
  const std::vector<Outline> outlines = ReadEdgeRoll2Shapes(parameters, report.outlinesCross);
  double columnShift = 0, markSize = 1;
  for (const Outline& outline : outlines) {
    for (const TZelkOnePath* path : {&outline.path, &outline.development}) {
      columnShift = std::max(columnShift, 1.2 * path->Width());
      markSize = std::max(markSize, (path->Width() + path->Height()) / 40);
    }
  }
  double nextY = selection.Bottom, done = 0;
  for (const Outline& outline : outlines) {
    if (!progress.Step(done++ / static_cast<double>(outlines.size()))) {
      job.TakeBack();
      return {};
    }
    const auto copy = DrawEdgeRoll2OutlineCopy(outline, parameters.Features != Feature::kNone);
    if (!copy || outline.development.Segment.empty()) {
      ++report.withoutStrip;
      continue;
    }
    const TNodeSimple corner{outline.development.BoundBox().Left + columnShift, copy->Box().Bottom};
    const IVGShape group =
        StripDrawing(parameters, outline.development, corner).GroupEdgeRoll2Strip(*copy, markSize);
    nextY -= group.Box().Height() + selection.Height() / 5;
    group.SetPosition(selection.Left, nextY);
  }
  return report;
}

}  // namespace letters::older
