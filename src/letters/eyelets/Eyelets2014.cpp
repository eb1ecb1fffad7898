#include "letters/eyelets/Eyelets2014.h"

#include "bridge/DocumentJob.h"
#include "letters/eyelets/Eyelets.h"

namespace letters::older {

namespace {

constexpr double kLineWidth = 1;  // mm

IVGShape Rectangle(double left, double top, double right, double bottom) {
  return ActiveDocument().ActiveLayer().CreateRectangle(left, top, right, bottom);
}
IVGShape Rectangle(const TRectDbl& box) {
  return Rectangle(box.Left, box.Top, box.Right, box.Bottom);
}

IVGShape DrawBand(const TRectDbl& artwork, const EyeletParameters2014& p) {
  const TRectDbl far = Widened(artwork, p.inside ? -p.band : p.band);
  const TRectDbl &in = p.inside ? far : artwork, &out = p.inside ? artwork : far;
  const bool oneLine = p.method == HemMethod::kClassic && p.lines == HemLines::kSingle;
  IVGShape band;
  if (oneLine) {
    band = Rectangle(far);
  } else if (p.method == HemMethod::kClassic) {
    band = IVGShapeRange({Rectangle(artwork), Rectangle(far)}).Combine();
  } else {
    band = IVGShapeRange({Rectangle(in.Left, out.Top, in.Right, in.Top),
                          Rectangle(in.Right, in.Top, out.Right, in.Bottom),
                          Rectangle(in.Left, in.Bottom, in.Right, out.Bottom),
                          Rectangle(out.Left, in.Top, in.Left, in.Bottom)})
               .Combine();
  }
  band.Outline().SetWidth(kLineWidth);
  if (!oneLine) band.Fill().SetColor(IVGColor::Rgb(255, 255, 255));
  return band;
}

IVGShape CreateEyeletObject(TNodeSimple place, const EyeletParameters2014& p) {
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  const auto [x, y] = place;
  IVGShapeRange parts;
  if (p.object != EyeletObject::kCross) {
    const IVGShape circle = layer.CreateEllipse(x, y, p.diameter / 2);
    circle.Outline().Remove();
    circle.Fill().SetColor(IVGColor::FromPacked(p.color));
    parts.Add(circle);
  }
  if (p.object != EyeletObject::kEyelet) {
    const double arm = p.crossSize / 2;
    for (const IVGShape& line :
         {layer.CreateLine(x - arm, y, x + arm, y), layer.CreateLine(x, y - arm, x, y + arm)}) {
      line.Outline().SetWidth(kLineWidth);
      parts.Add(line);
    }
  }
  return parts.Group();
}

}  // namespace

TNodeSimple CountedSpan(const TRectDbl& artwork, const EyeletParameters2014& p) {
  const double outside = p.method == HemMethod::kClassic ? p.band : 0;
  const double more = 2 * ((p.inside ? -p.band : outside) - p.gap);
  return {artwork.Width() + more, artwork.Height() + more};
}

TNodeSimpleArr EyeletPlaces(const TRectDbl& artwork, const EyeletParameters2014& p) {
  const bool classic = p.method == HemMethod::kClassic;
  const TRectDbl frame = Widened(artwork, (p.inside ? 0 : p.band) - p.gap);
  const TRectDbl ends = classic ? frame : Widened(frame, -p.band);
  const int corners = classic ? 1 : 0;  // The upright sides place the corner eyelets.
  TNodeSimpleArr places;
  for (int i = corners; i < p.columns - corners; ++i) {
    const double x = std::lerp(ends.Left, ends.Right, i / (p.columns - 1.0));
    places.insert(places.end(), {{x, frame.Top}, {x, frame.Bottom}});
  }
  for (int i = 0; i < p.rows; ++i) {
    const double y = std::lerp(ends.Bottom, ends.Top, i / (p.rows - 1.0));
    places.insert(places.end(), {{frame.Right, y}, {frame.Left, y}});
  }
  const bool cross = p.object == EyeletObject::kCross;
  return WithoutOverlaps(places, {.size = cross ? p.crossSize : p.diameter});
}

void GenerateEyelets2014(const IVGShapeRange& shapes, const EyeletParameters2014& p) {
  const DocumentJob job;
  const TRectDbl artwork = shapes.Box();
  const IVGShape band = p.lines == HemLines::kNone ? IVGShape() : DrawBand(artwork, p);
  IVGShapeRange eyelets;
  for (const TNodeSimple place : EyeletPlaces(artwork, p))
    eyelets.Add(CreateEyeletObject(place, p));
  const IVGShape result = band ? IVGShapeRange({band, eyelets.Group()}).Group() : eyelets.Group();
  shapes.Select();
  result.AddToSelection();
}

}  // namespace letters::older
