// The groups of rows that the windows of both generations have, and which method needs which.
#pragma once

#include <initializer_list>
#include <span>
#include <string_view>

#include "cassette/methods/Parameters.h"
#include "cassette/window/DimensionView.h"
#include "ui/Form.h"

namespace cassette {

inline constexpr Range kFaceSide{1, 10000};
inline constexpr Range kDistance{0, 10000};
inline constexpr Range kOpening{1, 10000};

class CassetteForm : public TForm {
 protected:
  CassetteForm(Generation generation, FormOptions options);

  PresetList* AddPresets(Rows rows);
  Rows AddSize(Rows group);  // returns the place for further lengths
  void AddFirstPass(Rows group);
  void AddSecondPass(Rows group);
  void AddHoles(Rows group);
  void AddWallMounts(Rows group);
  void AddMountType(Rows group);
  void AddFacadeMounts(Rows group);
  void AddEars(Rows group);
  void KeepUnit(QComboBox* units);  // Both windows start with the unit that was chosen last.

  // Whoever types a width for all sides wants it to count, also without a press of "Set".
  void SetTypedWidths();

  static DimensionView* AddPicture(Rows rows, DimensionDrawing drawing);
  void TakeSelectionSize();

  // The controls follow `shown_`. They are given by name.
  using Names = std::initializer_list<const char*>;
  Controls Named(Names names) const;
  void EnableFor(Names names, std::vector<Method> methods);
  void DisableFor(Names names, std::vector<Method> methods);
  void ShowFor(Names names, std::vector<Method> methods);
  void HideFor(Names names, std::vector<Method> methods);
  void AddCommonRules();
  bool Shows(std::span<const Method> methods) const;
  bool ShowsCornerAngle() const;
  bool ShowsHoles() const;

  static std::string ConfigFile();

  CassetteParameters typed_;
  Method shown_ = Method::kGrid;

 private:
  struct PassField {
    const char* name;
    const char* caption;
    double* width;
  };

  struct TypedWidth {
    const TZelkSpinEdit* field;
    std::optional<double> typed;  // until the field is left
    std::function<void()> setAll;
  };

  void AddPass(Rows group, DimensionDrawing drawing, std::initializer_list<PassField> sides,
               const char* allName, double* all, const char* buttonName);

  Generation generation_;
  std::vector<TypedWidth> typedWidths_;
};

void ShowRefusals(const std::vector<std::string>& refusals);

}  // namespace cassette
