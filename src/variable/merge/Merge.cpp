#include "variable/merge/Merge.h"

#include <algorithm>
#include <map>
#include <set>

#include "base/Rounding.h"
#include "base/Translate.h"
#include "base/Utf8.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/LineWidths.h"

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

std::u32string CharactersOf(std::string_view text) {
  std::u32string characters;
  while (!text.empty()) {
    if (text.starts_with("\r\n")) text.remove_prefix(1);  // a line break counts once
    const std::optional<char32_t> character = TakeCharacter(text);
    if (!character) text.remove_prefix(1);
    characters += character.value_or(0);
  }
  return characters;
}

// Where the marked characters of an assigned text stand now. It may have been changed since: then
// they are looked for between what still begins and ends it.
VGTextRange MarkIn(std::string_view text, const Assignment& assigned) {
  const auto [start, end] = *assigned.characters;
  const std::u32string now = CharactersOf(text), before = CharactersOf(assigned.text);
  const std::u32string marked = before.substr(start, end - start), behind = before.substr(end);
  if (now.find(marked, start) == static_cast<std::size_t>(start)) return {start, end};
  const bool beginsAsBefore = now.starts_with(before.substr(0, start));
  const bool endsAsBefore = !behind.empty() && now.ends_with(behind);
  const std::size_t from = beginsAsBefore ? start : 0;
  const std::size_t to = now.size() - (endsAsBefore ? behind.size() : 0);
  const std::u32string between = now.substr(from, std::max(from, to) - from);
  const std::size_t place = between.find(marked);
  if (beginsAsBefore && place == between.npos && from <= to)
    return {start, endsAsBefore ? static_cast<int>(to) : end};
  if (place == between.npos || between.find(marked, place + 1) != between.npos)
    throw CodeError("Its marked letters have changed. Mark them again, and assign the text anew.");
  const int first = static_cast<int>(from + place);
  return {first, first + end - start};
}

bool HasContour(const IVGShape& member) {
  const IVGShape group = member.ParentGroup();
  return group && (group.HasEffect() || HasContour(group));
}

bool LiesWithin(const TRectDbl& box, const TRectDbl& outer) {
  return Fits(outer.Left, box.Left) && Fits(box.Right, outer.Right) &&
         Fits(outer.Bottom, box.Bottom) && Fits(box.Top, outer.Top);
}

// Whether the plate lies behind at least half of a part. One of two colours has two halves, and a
// letter's tail may hang over the edge.
bool Carries(const TRectDbl& plate, const TRectDbl& part) {
  constexpr double kHalf = 0.499;
  const TRectDbl common = CommonPart(plate, part);
  return common.Width() * common.Height() > kHalf * part.Width() * part.Height();
}

// The bytes of the blank in which the text ends; 0 where it ends in a letter.
std::size_t BlankAtEnd(std::string_view text) {
  constexpr std::string_view kBlanks[] = {" ",      "\t",     "\u00a0", "\u2002", "\u2003",
                                          "\u2004", "\u2005", "\u2006", "\u2007", "\u2008",
                                          "\u2009", "\u200a", "\u202f", "\u205f", "\u3000"};
  const auto* blank = std::ranges::find_if(kBlanks, [&](auto one) { return text.ends_with(one); });
  return blank == std::end(kBlanks) ? 0 : blank->size();
}

// Where a text is centred, blanks at the ends of its lines would push it aside.
std::string WithoutBlanksAtEnds(std::string_view text) {
  std::string kept;
  const auto drop = [&] {
    while (const std::size_t blank = BlankAtEnd(kept)) kept.resize(kept.size() - blank);
  };
  for (const char letter : text) {
    if (letter == '\r' || letter == '\n') drop();
    kept += letter;
  }
  drop();
  return kept;
}

// Tools that want curves would refuse a text that nobody can see.
bool IsUnseenText(const IVGShape& shape) {
  return shape.Type() == VGShapeType::Text && Trim(shape.Text()).empty();
}

class LabelMaker {
 public:
  LabelMaker(const TVariableBase& table, const std::vector<Assignment>& assignments,
             const MergeSettings& settings, const IVGShapeRange& original)
      : table_(table), assignments_(assignments), settings_(settings), template_(original.Box()) {
    for (const IVGShape& shape : original.AllShapes()) {
      const std::optional<int> column = ColumnOf(shape, assignments);
      if (column) {
        for (IVGShape group = shape.ParentGroup(); group; group = group.ParentGroup())
          filledGroups_.insert(group.Id());
      }
      if (settings.layout.marks.create && shape.Type() != VGShapeType::Group &&
          shape.Type() != VGShapeType::Text) {
        plates_.emplace_back(column, shape.Box());
      }
    }
  }

  // The result tests false where empty cells leave nothing of the label.
  IVGShape Label(const IVGShapeRange& original, int row) {
    const IVGShapeRange parts = FilledParts(original, original.Duplicate(), row);
    return parts.Count() > 0 ? parts.Group() : IVGShape();
  }

  void DeleteImported() {
    for (auto& [file, imported] : imported_) imported.picture.Delete();
    imported_.clear();
  }

  std::string Report(bool hidesOthers) const {
    const std::string twice =
        "Labels of an earlier Apply lie under the new ones. Press Undo, delete them, and press "
        "Apply again.";
    std::string report = hidesOthers ? TranslateText(twice) : "";
    for (const std::string& list : {Listed("These rows keep their placeholder:", kept_),
                                    Listed("Check the pictures of these rows:", leftOut_),
                                    Listed("Check the letters of these rows:", foreign_),
                                    Listed("These rows jut out of their plate:", wide_)}) {
      report.append(report.empty() || list.empty() ? "" : "\r\r").append(list);
    }
    return report;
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

  // What is left of the copies. A group goes with its last member.
  IVGShapeRange FilledParts(const IVGShapeRange& original, const IVGShapeRange& copies, int row) {
    IVGShapeRange parts;
    for (int i = 1; i <= original.Count(); ++i) {
      const IVGShape from = original.Shape(i), copy = copies.Shape(i);
      if (filledGroups_.contains(from.Id()) &&
          FilledParts(from.Members(), copy.Members(), row).Count() == 0)
        continue;
      const auto column = ColumnOf(from, assignments_);
      const IVGShape part = column ? Filled(copy, *column, row) : copy;
      if (column && IsUnseenText(part))
        part.Delete();
      else
        parts.Add(part);
    }
    return parts;
  }

  IVGShape Filled(IVGShape copy, int column, int row) {
    const TRectDbl place = copy.Box();
    if (const IVGShape made = Replacement(copy, column, row)) {
      made.PlaceBehind(copy);
      copy.Delete();
      copy = made;
    }
    if (!IsUnseenText(copy)) NoteIfTooLarge(copy.Box(), place, column, row);
    if (!IsLinked(table_.GetColType(column))) return copy;
    for (int source = 0; source < table_.ColCount(); ++source) {
      if (KindOf(table_.GetColType(source)) != ColTypeURL) continue;
      copy.SetHyperlink(table_.GetCell(source, row));
      break;
    }
    return copy;
  }

  void NoteIfTooLarge(const TRectDbl& box, const TRectDbl& before, int column, int row) {
    const auto carries = [&](const auto& plate) {
      return plate.first != column && Carries(plate.second, before);
    };
    if (LiesWithin(box, template_) || std::ranges::none_of(plates_, carries)) return;
    const std::string why = "All crop marks keep clear of it. Make it shorter or smaller.";
    wide_[{column, TranslateText(why)}].push_back(row);
  }

  void NoteMissingLetters(const IVGShape& filled, int column, int row) {
    if (filled.Type() != VGShapeType::Text || filled.FontHas(table_.GetCell(column, row))) return;
    const std::string why = "The font lacks some of them. Choose another font for the text.";
    foreign_[{column, TranslateText(why)}].push_back(row);
  }

  // The result tests false where the copy stays.
  IVGShape Replacement(const IVGShape& copy, int column, int row) {
    const std::string cell = table_.GetCell(column, row);
    const CodePlace place{copy.Box(),
                          settings_.CodeFitSize ? FitMode::kStretch : FitMode::kLongestEdge};
    try {
      switch (KindOf(table_.GetColType(column))) {
        case ColTypeString:
        case ColTypeURL: {
          const IVGShape made = PutText(copy, cell, column);
          NoteMissingLetters(made ? made : copy, column, row);
          return made;
        }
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

  IVGShape PutText(const IVGShape& copy, const std::string& text, int column) const {
    const Assignment& assigned = assignments_[column];
    if (copy.Type() != VGShapeType::Text) {
      if (settings_.ReplaceShapesWithText && !text.empty())
        return CreateText(WithoutBlanksAtEnds(text), copy.Box());
      if (IsLinked(table_.GetColType(column))) return {};  // It may only link the shape.
      if (settings_.ReplaceShapesWithText) throw CodeError("The cell is empty.");
      // Texts whose letters were placed one by one, or whose lines are further apart than usual,
      // come as groups too.
      if (HoldsText(copy))
        throw CodeError(
            "The assigned shape is a group. Ungroup it, keep one of its texts, and assign that.");
      if (!assigned.text.empty())
        throw CodeError("The assigned text was converted to curves. Assign another one.");
      return {};
    }
    if (HasContour(copy))
      throw CodeError("The contour round the text would not follow. Make it after Apply.");
    if (assigned.characters && assigned.characters->start < assigned.characters->end) {
      const VGTextRange marked = MarkIn(copy.Text(), assigned);
      copy.ReplaceText(marked.start, marked.end, text);
    } else {
      copy.SetText(text);
    }
    const std::string made = copy.Text(), shown = WithoutBlanksAtEnds(made);
    const bool isNew = shown == WithoutBlanksAtEnds(text);  // Nothing of the template stays.
    isNew ? copy.SetText(shown) : copy.ReplaceText(0, static_cast<int>(made.size()), shown);
    return {};
  }

  IVGShape CreateText(const std::string& text, const TRectDbl& box) const {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const bool artistic = settings_.textKind == TextKind::kArtistic;
    const IVGShape made =
        artistic ? layer.CreateText(0, 0, text) : layer.CreateParagraphText(box, text);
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
    ScaleOutlines(IVGShapeRange({picture}), GrowthOf(before, picture.Box()));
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
  const TRectDbl template_;
  // What names may jut out of, each with the column that fills it. Only crop marks need them.
  std::vector<std::pair<std::optional<int>, TRectDbl>> plates_;
  std::set<ShapeId> filledGroups_;  // those that hold an assigned shape
  RowsByCause kept_, leftOut_, foreign_, wide_;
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
             selected.AllShapes(),
             [&](IVGShape one) { return ColumnOf(one, assignments).has_value(); }) ||
         lacks("Select the whole template with its assigned shapes.");
}

std::string MergeVariableData(const TVariableBase& table,
                              const std::vector<Assignment>& assignments,
                              const MergeSettings& settings, MadeLabels& made, Progress& progress) {
  constexpr double kMaking = 0.7;  // of the time; the rest goes to the layout
  DocumentJob job(VariablesStepName(), {.referencePoint = VGReferencePoint::Centre});
  const IVGPage firstPage = ActiveDocument().ActivePage();
  const IVGShapeRange original = ActiveDocument().Selection();
  LabelMaker maker(table, assignments, settings, original);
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
    const bool hidesOthers = made.LieUnder(MergedGroups, original);
    made.Add(MergedGroups);
    return maker.Report(hidesOthers);
  }
  firstPage.Activate();
  job.TakeBack();
  return {};
}

}  // namespace variable
