/*
 * Builds the groups of fields that the cassette windows are put together from, and the rules that
 * show or enable them. The fields write into typed_, and generation_ decides on captions and on
 * fields that the older window lacks. A window first adds its groups and then its rules, because
 * rules find controls by name. Rules ask Shows, which compares their methods with shown_. A width
 * typed for all sides is kept in typedWidths_ until SetTypedWidths or the field itself spreads it.
 */
#include "cassette/window/CassetteForm.h"

#include <array>
#include <cassert>

#include "base/IniFile.h"
#include "bridge/Selection.h"
#include "ui/PresetList.h"
#include "ui/Settings.h"

namespace cassette {

using enum Method;

CassetteForm::CassetteForm(Generation generation, FormOptions options)
    : TForm("Create cassette", options), generation_(generation) {}

std::string CassetteForm::ConfigFile() { return SettingsFile("TCassette/Config.ini"); }

// The file does not depend on the generation, so windows of both share their presets.
PresetList* CassetteForm::AddPresets(Rows rows) {
  const PresetNames names{
      .save = "N1", .add = "ProfileAdd", .remove = "ProfileDelete", .rename = "ProfileEdit"};
  return rows.Presets("preset_CB", {.file = "TCassette/Profiles.ini", .names = names});
}

DimensionView* CassetteForm::AddPicture(Rows rows, DimensionDrawing drawing) {
  return rows.Add("", {}, new DimensionView(std::move(drawing)));
}

// Returns the column of fields, so that a window can add rows of its own below, as the older one
// does with the additional face and a button.
Rows CassetteForm::AddSize(Rows group) {
  Rows fields = group.Column();
  DimensionView* picture = AddPicture(group.Column(), SizeDrawing());
  picture->Link(fields.Length("PW", "Width", &typed_.PW, kFaceSide));
  picture->Link(fields.Length("PH", "Height", &typed_.PH, kFaceSide));
  fields.Length("DCW", "Material width", &typed_.DCW, {2, 6});
  return fields;
}

void CassetteForm::TakeSelectionSize() {
  const auto size = SelectionSize();
  // Without a size from the selection, the typed values stay as they are.
  if (!size) return;
  typed_.PW = size->Width;
  typed_.PH = size->Height;
  // The values were changed behind the fields, which have to be refreshed from them.
  ShowVariables();
}

// One field for each side, a field for all of them and a button that copies the common width to
// the sides. Typing in the common field copies it too, but not before the typing has ended, so
// that a half-typed number does not overwrite four widths.
void CassetteForm::AddPass(Rows group, DimensionDrawing drawing,
                           std::initializer_list<PassField> sides, const char* allName, double* all,
                           const char* buttonName) {
  Rows fields = group.Column(), beside = group.Column();
  DimensionView* picture = beside.Fill("", new DimensionView(std::move(drawing)));
  std::vector<TZelkSpinEdit*> widths;
  for (const auto& [name, caption, width] : sides) {
    widths.push_back(fields.Length(name, caption, width, kDistance));
    picture->Link(widths.back());
  }
  const char* allCaption = generation_ == Generation::kCurrent ? "All" : "All equal";
  TZelkSpinEdit* together = fields.Length(allName, allCaption, all, kDistance);
  // Captures pointers, so the common width is read when the function runs and not when it is made.
  // The copy of `widths` is needed because the function outlives this call.
  const auto set = [widths, all] {
    for (TZelkSpinEdit* width : widths) width->SetValue(*all);
  };
  beside.Button(buttonName, "Set", set);

  // An index is kept instead of a reference, because the next pass grows the vector and may move
  // its elements.
  const std::size_t pass = typedWidths_.size();
  typedWidths_.push_back({together, {}, set});
  // The line inside the spin box knows what the box does not tell: whether its text is modified
  // and what can be undone.
  const auto* line = together->findChild<QLineEdit*>();
  // A glance at another window does not end the typing. Buttons with a picture do, though they
  // leave the keyboard in the field.
  const auto setWhenTyped = [=, this] {
    if (!line->isModified()) SetTypedWidths();
  };
  connect(together, &TZelkSpinEdit::Typed, this, [=, this] {
    // Something to redo and nothing left to undo means that the user took back all the typing. The
    // width then counts as not typed, and the sides keep their values.
    const bool undone = line->isRedoAvailable() && !line->isUndoAvailable();
    typedWidths_[pass].typed = undone ? std::nullopt : std::optional(together->Value());
    // Applies at once if the line is not marked as modified; otherwise the width waits for the end
    // of editing.
    setWhenTyped();
  });
  // Forgets the pending width, so that neither the end of editing nor OK spreads it.
  connect(together, &TZelkSpinEdit::TakenBack, this,
          [=, this] { typedWidths_[pass].typed = std::nullopt; });
  connect(together, &TZelkSpinEdit::editingFinished, this, setWhenTyped);
}

// Another preset may have brought a width of its own since.
void CassetteForm::SetTypedWidths() {
  constexpr double kRounded = 0.01;  // mm
  for (TypedWidth& width : typedWidths_) {
    // Emptied before the test, so a typed width is used once at most, and one that no longer fits
    // is forgotten.
    const auto typed = std::exchange(width.typed, std::nullopt);
    // A typed 30.004 that the field holds as 30.00 still counts. If a preset has since set the
    // field to 45, the typed 30 differs by 15 and is dropped.
    if (typed && std::abs(*typed - width.field->Value()) <= kRounded) width.setAll();
  }
}

void CassetteForm::AddFirstPass(Rows group) {
  AddPass(group, FirstPassDrawing(),
          {{"PT", "Top", &typed_.PT},
           {"PB", "Bottom", &typed_.PB},
           {"PR", "Right", &typed_.PR},
           {"PL", "Left", &typed_.PL}},
          "PV", &typed_.PV, "PSetButton");
}

void CassetteForm::AddSecondPass(Rows group) {
  AddPass(group, SecondPassDrawing(),
          {{"ZT", "Top", &typed_.ZT},
           {"ZB", "Bottom", &typed_.ZB},
           {"ZR", "Right", &typed_.ZR},
           {"ZL", "Left", &typed_.ZL}},
          "ZV", &typed_.ZV, "ZSetButton");
}

void CassetteForm::AddHoles(Rows group) {
  Rows fields = group.Column();
  DimensionView* picture = AddPicture(group.Column(), CornerAngleDrawing());
  const char* angle = generation_ == Generation::kCurrent ? "Angle" : "Angle (see image)";
  // The angle may differ from a right angle by 5 degrees either way.
  picture->Link(fields.Number("DZA", angle, &typed_.DZA, {85, 95}), "Angle");
  fields.Length("DOD", "Diameter", &typed_.DOD, kDistance);
  fields.Choice("DOE", "Holes", {"no", "one", "two (for classic)"}, &typed_.DOE);
}

void CassetteForm::AddWallMounts(Rows group) {
  // The place in this list is what goes into WMethod, so the order must follow the enum
  // WallMounts.
  group.Choice("WMethod", "Create", {"no", "only top", "two"}, &typed_.WMethod);
  DimensionView* picture = AddPicture(group, WallMountDrawing());
  // These fields have no caption, and the hint is the text that says what they are for.
  const auto field = [&](const char* name, double* value, Range range, std::string_view hint) {
    picture->Take(group.Length(name, {}, value, range), hint);
  };
  field("WLY1", &typed_.WLY1, kDistance, "Height of the lower slot");
  field("WLY2", &typed_.WLY2, kDistance, "From the lower slot to the upper one");
  field("WRY1", &typed_.WRY1, kDistance, "Height of the lower slot");
  field("WRY2", &typed_.WRY2, kDistance, "From the lower slot to the upper one");
  field("WX", &typed_.WX, kOpening, "From the edge to the middle of the slot");
  field("WD", &typed_.WD, kOpening, "Width of the slot at its ends");
  field("WH", &typed_.WH, kOpening, "Length of the slot");
  field("WW", &typed_.WW, kOpening, "Width of the slot in its middle");
}

void CassetteForm::AddMountType(Rows group) {
  std::vector<std::string> types{"None", "Screw holes", "Notched (stud)", "Notched (stud) v2"};
  // The place in the list is the value of NMethod. Taking the last type away leaves the numbers of
  // the others unchanged.
  if (generation_ == Generation::kOlder) types.pop_back();
  group.Choice("NMethod", "Mount type", types, &typed_.NMethod);
}

void CassetteForm::AddFacadeMounts(Rows group) {
  const bool current = generation_ == Generation::kCurrent;
  DimensionView* picture = AddPicture(group, FacadeMountDrawing(generation_));
  const auto field = [&](const char* name, double* value, Range range, std::string_view hint) {
    TZelkSpinEdit* edit = group.Length(name, {}, value, range);
    picture->Take(edit, hint);
    return edit;
  };
  // The third and fourth mounts of a side, each with a tick that says whether it is made. For the
  // older generation nothing is added, and typed_ keeps the values that it has.
  const auto further = [&](const char* name, double* value, const char* tickName, bool* made) {
    if (!current) return;
    TZelkSpinEdit* height = field(name, value, kDistance, "From the mount below");
    QCheckBox* tick = group.Check(tickName, {}, made);
    picture->Take(tick, "Make this mount");
    ChooseWhenTyped(height, tick);
  };
  field("NLY1", &typed_.NLY1, kDistance, "Height of the lowest mount");
  field("NLY2", &typed_.NLY2, kDistance, "From the mount below");
  further("NLY3", &typed_.NLY3, "NLY3E", &typed_.NLY3E);
  further("NLY4", &typed_.NLY4, "NLY4E", &typed_.NLY4E);
  field("NRY1", &typed_.NRY1, kDistance, "Height of the lowest mount");
  field("NRY2", &typed_.NRY2, kDistance, "From the mount below");
  further("NRY3", &typed_.NRY3, "NRY3E", &typed_.NRY3E);
  further("NRY4", &typed_.NRY4, "NRY4E", &typed_.NRY4E);
  field("NSR", &typed_.NSR, kOpening, "Notches: width of the slot");
  field("NSX", &typed_.NSX, kOpening, "Notches: from the fold to the slot");
  field("NID", &typed_.NID, kOpening, "Screw holes: diameter");
  field("NIY", &typed_.NIY, kOpening, "Screw holes: from one of a pair to the other");
  field("NIX", &typed_.NIX, kOpening, "Screw holes: distance from the edge");
  field("NTLX", &typed_.NTLX, kOpening, "Top openings: distance from the side");
  field("NTW", &typed_.NTW, kOpening, "Top openings: length of a slot");
  field("NTD", &typed_.NTD, kOpening, "Top openings: height");
  field("NTRX", &typed_.NTRX, kOpening, "Top openings: distance from the side");
  picture->Take(group.Check("NTM", "->", &typed_.NTM), "The right opening is a slot too");
  if (current) field("NTY", &typed_.NTY, kDistance, "The top flaps are so much shorter");
  field("NBExtra", &typed_.NBExtra, {3, 10000}, "Play beside the bottom second pass");
}

void CassetteForm::AddEars(Rows group) {
  group.Note("Add ears");
  DimensionView* picture = AddPicture(group, EarDrawing());
  // The ticks carry captions of their own, so they go to the picture without a hint.
  picture->Take(group.Check("Ushi_LT", "Left-top", &typed_.Ushi_LT));
  picture->Take(group.Check("Ushi_RT", "Right-top", &typed_.Ushi_RT));
  picture->Take(group.Check("Ushi_RB", "Right-bottom", &typed_.Ushi_RB));
  picture->Take(group.Check("Ushi_LB", "Left-bottom", &typed_.Ushi_LB));
}

void CassetteForm::KeepUnit(QComboBox* units) {
  const int kept = ReadSetting(ConfigFile(), "Main", "enUnits", 0);
  // The file may hold a number that the list does not have. With four units, 9 becomes 3 and -1
  // becomes 0. The list must not be empty, or the upper bound would fall below the lower one.
  units->setCurrentIndex(std::clamp(kept, 0, units->count() - 1));
  // Connected after the index is set, so restoring the unit does not write it back.
  On(units, [units] { IniWriteInteger(ConfigFile(), "Main", "enUnits", units->currentIndex()); });
}

// The controls must exist by now. A misspelt name stops a debug build at the assert.
Controls CassetteForm::Named(Names names) const {
  Controls controls(std::initializer_list<QWidget*>{});
  for (const char* name : names) {
    controls.all.push_back(findChild<QWidget*>(name));
    assert(controls.all.back());
  }
  return controls;
}

bool CassetteForm::Shows(std::span<const Method> methods) const {
  return std::ranges::find(methods, shown_) != methods.end();
}

// The list of methods is copied into the rule, which is asked again long after this call has
// returned.
void CassetteForm::EnableFor(Names names, std::vector<Method> methods) {
  EnableWhen(Named(names), [this, methods] { return Shows(methods); });
}

void CassetteForm::DisableFor(Names names, std::vector<Method> methods) {
  EnableWhen(Named(names), [this, methods] { return !Shows(methods); });
}

void CassetteForm::ShowFor(Names names, std::vector<Method> methods) {
  ShowWhen(Named(names), [this, methods] { return Shows(methods); });
}

void CassetteForm::HideFor(Names names, std::vector<Method> methods) {
  ShowWhen(Named(names), [this, methods] { return !Shows(methods); });
}

// Rules that hold for both generations. The method lists may name methods that the older window
// does not offer; those entries then have no effect.
void CassetteForm::AddCommonRules() {
  const std::vector equalFirstPass{kHoleOnEdge, kHoleOnEdgeX, kHoleOnEdgeV2, kCustomShape};
  DisableFor({"PL", "PT", "PR", "PB"}, equalFirstPass);
  // The four sides cannot be set apart here, so the button goes too. PV stays enabled, and a
  // common width can still be typed.
  HideFor({"PSetButton"}, equalFirstPass);
  DisableFor({"PH", "PT", "ZT"}, {kTriangle});
  DisableFor({"ZL", "ZR"}, {kMounts, kMounts2, kOverlap2, kOverlapDouble, kOverlap3, kTCorner});
  DisableFor({"ZL", "ZT", "ZR", "ZB"}, {kCustomShape});
  DisableFor({"NTD", "NTW", "NTRX", "NTLX", "NTM"},
             {kOverlap2, kOverlapDouble, kOverlap3, kTCorner, kCustomShape});
}

bool CassetteForm::ShowsCornerAngle() const {
  return Shows(std::array{kClassic, kClassic3Tools, kOverlapHoleOnEdge, kMounts, kOverlap3});
}

bool CassetteForm::ShowsHoles() const {
  // Relies on the order of Method: one inserted between kClassic and kMounts would count as having
  // holes.
  return (shown_ >= kClassic && shown_ <= kMounts) || shown_ == kOverlap3;
}

// One message for each refusal, in the order in which they were added.
void ShowRefusals(const std::vector<std::string>& refusals) {
  for (const std::string& refusal : refusals) ShowError(refusal);
}

}  // namespace cassette
