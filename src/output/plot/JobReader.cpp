#include "output/plot/JobReader.h"

#include <stdexcept>

#include "base/Message.h"
#include "base/SafeFile.h"
#include "base/Translate.h"
#include "bridge/Cmx.h"

namespace output {

namespace {

// Takes colours as the shape model has them: -1 for none, 0 for black.
TCMXOneRecord RecordWithStyle(int fill, int outline, double width) {
  return {.WidthOut = outline < 0 ? 0 : Round(std::max(width, 0.0) * kMillimetre),
          .ColorOut = std::max(outline, 0),
          .ColorFill = fill < 0 ? 0 : std::max(fill, 1)};
}

void AddLine(TCMXOneRecord& record, TCMXPoint end) {
  record.Node.insert(record.Node.end(), {record.Node.back(), end, end});
}

// One record for every start in the curve that a segment follows.
void AddRecords(const CmxCurve& curve, TCMXRecords& records) {
  const auto point = [&](std::size_t i) {
    return TCMXPoint{Trunc(curve.points[i].X), Trunc(curve.points[i].Y)};
  };
  TCMXOneRecord record = RecordWithStyle(curve.fill, curve.outline, curve.width);
  const auto finish = [&] {
    if (record.Node.size() > 1) records.push_back(record);
  };
  for (std::size_t i = 0; i < curve.points.size(); ++i) {
    const CmxNode kind = NodeOf(curve.kinds[i]);
    if (kind == CmxNode::kMove) {
      finish();
      record.Node = {point(i)};
    } else if (kind == CmxNode::kLine && !record.Node.empty()) {
      AddLine(record, point(i));
    } else if (kind == CmxNode::kCurve && !record.Node.empty() && i >= 2) {
      record.Node.insert(record.Node.end(), {point(i - 2), point(i - 1), point(i)});
    }
  }
  finish();
}

TCMXOneRecord RecordOf(const TZelkOnePath& path) {
  TCMXOneRecord record = RecordWithStyle(path.Color.Fill, path.Color.Outline, path.Color.Width);
  record.Node = {TCMXPoint::At(path.ArrayOfNodes(0))};
  for (const TZelkOneSegment& segment : path.Segment) {
    const TCMXPoint end = TCMXPoint::At(segment.EndNode);
    if (segment.Type_ == 0) {
      AddLine(record, end);
    } else {
      record.Node.insert(record.Node.end(), {TCMXPoint::At(segment.StartControlNode),
                                             TCMXPoint::At(segment.EndControlNode), end});
    }
  }
  return record;
}

}  // namespace

bool LoadCMXFile(const std::filesystem::path& file, TCMXRecords& records) {
  TCMXRecords read;
  CmxReport report;
  try {
    report = WalkCmx(ReadWholeFile(file), [&](const CmxCurve& curve) { AddRecords(curve, read); });
  } catch (const std::runtime_error&) {
    return false;
  }
  if (report.damaged) return false;
  records = std::move(read);
  if (report.clipRegions > 0) {
    ShowError(TranslateText("Found shapes with clipped regions:") + " " +
              std::to_string(report.clipRegions) + "\r" + TranslateText("Result may have errors!"));
  }
  return true;
}

TCMXRecords RecordsOf(const TZelkShapes& shapes) {
  TCMXRecords records;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      if (path.SegmentCount() > 0) records.push_back(RecordOf(path));
    }
  }
  return records;
}

}  // namespace output
