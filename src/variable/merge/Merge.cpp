#include "variable/merge/Merge.h"

#include <algorithm>
#include <map>

#include "base/Translate.h"
#include "base/Utf8.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"

namespace variable {

namespace {

// The column that fills the shape, if any does.
std::optional<int> ColumnOf(const IVGShape& shape, const std::vector<Assignment>& assignments) {
  const auto found = std::ranges::find(assignments, shape, &Assignment::shape);
  if (found == assignments.end()) return std::nullopt;
  return static_cast<int>(found - assignments.begin());
}

// Neighbours are told as a range, and a list that nobody would read is cut short.
std::string RowList(const std::vector<int>& rows) {
  constexpr std::size_t kLongest = 300;
  std::string list;
  for (std::size_t first = 0, last = 0; first < rows.size(); first = ++last) {
    if (list.size() > kLongest) return list + ", ...";
    while (last + 1 < rows.size() && rows[last + 1] == rows[last] + 1) ++last;
    list.append(first > 0 ? ", " : "").append(std::to_string(rows[first] + 1));
    if (last > first) list.append("-").append(std::to_string(rows[last] + 1));
  }
  return list;
}

void GrowToItsText(const IVGShape& paragraph) {
  constexpr int kMostSteps = 101;
  const TRectDbl frame = paragraph.Box();
  for (int step = 1; step <= kMostSteps && paragraph.TextOverflows(); ++step) {
    paragraph.SetSize(frame.Width(), frame.Height() * (1 + step / 10.0));
  }
}

// How much larger the longest side has become.
double Growth(const TRectDbl& before, const TRectDbl& after) {
  return std::max(after.Width(), after.Height()) / std::max(before.Width(), before.Height());
}

// The lines of a picture that is made smaller keep their share of it, but cut lines stay: machines
// know them by their width. For the same reason no line grows with its picture.
void ThinLines(const IVGShape& picture, double growth) {
  constexpr double kCutLine = 0.1;  // mm
  if (!(growth < 1)) return;
  for (const IVGShape& shape : IVGShapeRange({picture}).AllShapes()) {
    if (shape.Type() == VGShapeType::Group) continue;
    IVGOutline outline = shape.Outline();
    if (outline.Width() > kCutLine) outline.SetWidth(std::max(outline.Width() * growth, kCutLine));
  }
}

// Tools that want curves would refuse a text that nobody can see.
bool IsUnseenText(const IVGShape& shape) {
  return shape.Type() == VGShapeType::Text && Trim(shape.Text()).empty();
}

class LabelMaker {
 public:
  LabelMaker(const TVariableBase& table, const std::vector<Assignment>& assignments,
             const MergeSettings& settings)
      : table_(table), assignments_(assignments), settings_(settings) {}

  // The result tests false where empty cells leave nothing of the label.
  IVGShape Label(const IVGShapeRange& original, int row) {
    const IVGShapeRange copies = original.Duplicate();
    IVGShapeRange parts;
    for (int i = 1; i <= original.Count(); ++i) {
      const auto column = ColumnOf(original.Shape(i), assignments_);
      const IVGShape part = column ? Filled(copies.Shape(i), *column, row) : copies.Shape(i);
      if (column && IsUnseenText(part))
        part.Delete();
      else
        parts.Add(part);
    }
    return parts.Count() > 0 ? parts.Group() : IVGShape();
  }

  void DeleteImported() {
    for (auto& [file, imported] : imported_) imported.picture.Delete();
    imported_.clear();
  }

  std::string Report() const {
    const std::string kept = Listed("These rows keep their placeholder:", kept_);
    const std::string changed = Listed("Check the pictures of these rows:", leftOut_);
    return kept + (kept.empty() || changed.empty() ? "" : "\r\r") + changed;
  }

 private:
  using RowsByCause = std::map<std::pair<int, std::string>, std::vector<int>>;  // column and reason

  std::string Listed(const char* heading, const RowsByCause& causes) const {
    if (causes.empty()) return {};
    std::string list = TranslateText(heading);
    for (const auto& [cause, rows] : causes) {
      list += "\r" + table_.GetColName(cause.first) + ", " + RowList(rows) + ": " + cause.second;
    }
    return list;
  }

  IVGShape Filled(IVGShape copy, int column, int row) {
    if (const IVGShape made = Replacement(copy, column, row)) {
      made.PlaceBehind(copy);
      copy.Delete();
      copy = made;
    }
    if (!IsLinked(table_.GetColType(column))) return copy;
    for (int source = 0; source < table_.ColCount(); ++source) {
      if (KindOf(table_.GetColType(source)) != ColTypeURL) continue;
      copy.SetHyperlink(table_.GetCell(source, row));
      break;
    }
    return copy;
  }

  // The result tests false where the copy stays.
  IVGShape Replacement(const IVGShape& copy, int column, int row) {
    const std::string cell = table_.GetCell(column, row);
    const CodePlace place{copy.Box(),
                          settings_.CodeFitSize ? FitMode::kStretch : FitMode::kLongestEdge};
    try {
      switch (KindOf(table_.GetColType(column))) {
        case ColTypeString:
        case ColTypeURL:
          return PutText(copy, cell, assignments_[column].characters);
        case ColTypeImage:
          return CreateImage(column, row, place.box);
        case ColTypeQRCode:
          return CreateQRCodeShape(cell, settings_.codes, place);
        case ColTypeBarcode:
          return CreateBarcodeShape(cell, settings_.codes, place);
        case ColTypeDataMatrix:
          return CreateDataMatrixShape(cell, settings_.codes, place);
      }
    } catch (const CodeError& error) {
      kept_[{column, error.what()}].push_back(row);
    }
    return {};
  }

  IVGShape PutText(const IVGShape& copy, const std::string& text,
                   std::optional<VGTextRange> characters) const {
    if (copy.Type() != VGShapeType::Text) {
      if (settings_.ReplaceShapesWithText && !text.empty()) return CreateText(text, copy.Box());
    } else if (characters && characters->start < characters->end) {
      copy.ReplaceText(characters->start, characters->end, text);
    } else {
      copy.SetText(text);
    }
    return {};
  }

  IVGShape CreateText(const std::string& text, const TRectDbl& box) const {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const bool artistic = settings_.textKind == TextKind::kArtistic;
    const IVGShape made =
        artistic ? layer.CreateText(0, 0, text) : layer.CreateParagraphText(box, text);
    MakeSolid(made, 0);
    if (settings_.textKind == TextKind::kGrowingParagraph) GrowToItsText(made);
    FitInto(made, box, artistic ? settings_.ArtisticTextFit : FitMode::kAsIs);
    return made;
  }

  IVGShape CreateImage(int column, int row, const TRectDbl& box) {
    constexpr FitMode kFits[] = {FitMode::kLongestEdge, FitMode::kStretch, FitMode::kAsIs};
    const std::string file = table_.GetCell(column, row);
    std::error_code unknown;
    if (!std::filesystem::is_regular_file(file, unknown))
      throw CodeError("The file does not exist.");
    const Imported& imported = ImportedFrom(file);
    if (!imported.leftOut.empty()) leftOut_[{column, imported.leftOut}].push_back(row);
    const IVGShape picture = imported.picture.Duplicate();
    const TRectDbl before = picture.Box();
    FitInto(picture, box, kFits[static_cast<int>(settings_.imageFit)]);
    ThinLines(picture, Growth(before, picture.Box()));
    return picture;
  }

  // A picture as it was imported, from which those in the labels are copied: copies share its file.
  struct Imported {
    IVGShape picture;
    std::string leftOut;
  };
  const Imported& ImportedFrom(const std::string& file) {
    const auto found = imported_.find(file);
    if (found != imported_.end()) return found->second;
    Imported imported;
    try {
      imported.picture = ActiveDocument().ActiveLayer().Import(file, &imported.leftOut);
    } catch (const std::runtime_error&) {
      throw CodeError("The picture can't be read.");
    }
    return imported_.emplace(file, std::move(imported)).first->second;
  }

  const TVariableBase& table_;
  const std::vector<Assignment>& assignments_;
  const MergeSettings& settings_;
  RowsByCause kept_, leftOut_;
  std::map<std::string, Imported> imported_;  // by file
};

}  // namespace

std::string VariablesStepName() {
  constexpr int kVariables = 50;
  return UndoName(kVariables);
}

bool RequireTemplate(const TVariableBase& table, const std::vector<Assignment>& assignments) {
  const auto lacks = [](std::string_view what) {
    Warn(what);
    return false;
  };
  if (table.ColCount() == 0 || table.RowCount() == 0) {
    return lacks("The table is empty. Open or edit a database.");
  }
  if (std::ranges::all_of(assignments, [](const Assignment& one) { return !one.shape; })) {
    return lacks("Assign a shape to a column.");
  }
  const IVGShapeRange selected =
      GetHostState().HasDocument ? ActiveDocument().Selection() : IVGShapeRange();
  return std::ranges::any_of(
             selected, [&](IVGShape one) { return ColumnOf(one, assignments).has_value(); }) ||
         lacks("Select the whole template with its assigned shapes.");
}

std::string MergeVariableData(const TVariableBase& table,
                              const std::vector<Assignment>& assignments,
                              const MergeSettings& settings, Progress& progress) {
  constexpr double kMaking = 0.7;  // of the time; the rest goes to the layout
  DocumentJob job(VariablesStepName(), {.referencePoint = VGReferencePoint::Centre});
  const IVGPage firstPage = ActiveDocument().ActivePage();
  const IVGShapeRange original = ActiveDocument().Selection();
  LabelMaker maker(table, assignments, settings);
  IVGShapeRange MergedGroups;
  // A cell holds every label at its own offset, so one that juts out touches no neighbour.
  TRectDbl common = original.Box();
  const double count = static_cast<double>(table.RowCount()) * settings.CopyCount;
  const auto add = [&](const IVGShape& label) {
    MergedGroups.Add(label);
    return progress.Step(kMaking * MergedGroups.Count() / count);
  };
  for (int row = 0; row < table.RowCount() && !progress.Stopped(); ++row) {
    const IVGShape label = maker.Label(original, row);
    if (label) common.Grow(label.Box());
    bool goOn = add(label);
    for (int copy = 1; copy < settings.CopyCount && goOn; ++copy)
      goOn = add(label ? label.Duplicate() : label);
  }
  maker.DeleteImported();
  const auto goOn = [&](double share) { return progress.Step(kMaking + (1 - kMaking) * share); };
  if (!progress.Stopped() && LayoutMergedGroups(MergedGroups, common, settings.layout, goOn)) {
    // Out of sight, the template would be what the next command moves, copies or deletes.
    if (ActiveDocument().ActivePage() != firstPage) ActiveDocument().ClearSelection();
    return maker.Report();
  }
  firstPage.Activate();
  job.TakeBack();
  return {};
}

}  // namespace variable
