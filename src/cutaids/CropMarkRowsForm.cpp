#include "cutaids/CropMarkRowsForm.h"

namespace cutaids {

namespace {

std::vector<int> ItemsOf(const CropMethods& methods) {
  std::vector<int> items;
  for (const CropMethod method : methods) items.push_back(static_cast<int>(method));
  return items;
}

}  // namespace

TZelkSpinEdit* AddCropMarkRows(TForm& form, Rows rows, QComboBox* method, CropMarkSettings& marks,
                               const std::string& prefix) {
  const auto name = [&](const char* rest) { return prefix + rest; };
  rows.Length(name("Gap").c_str(), "Gap", &marks.gap, {-1000, 1000});
  auto* size = rows.Length(name("Size").c_str(), "Cropmark size", &marks.size, {0.1, 1000});
  auto* width =
      rows.Length(name("OutlineWidth").c_str(), "Outline width", &marks.outlineWidth, {0.001, 2});
  auto* shape = rows.Choice(name("MarkShape").c_str(), "Type",
                            {"Rectangle", "Circle", "Circle additional"}, &marks.shape);
  auto* distance = rows.Length(name("MinDistance").c_str(), "Add if distance bigger then",
                               &marks.mostDistance, {0, 10000});
  auto* origin = rows.Check(name("Origin").c_str(), "Show origin", &marks.origin);
  auto* fileName = rows.Check(name("MarkWithFilename").c_str(), "Add filename", &marks.fileName);
  auto* time = rows.Check(name("MarkWithTime").c_str(), "Add time", &marks.time);

  form.EnableWhen(size, method, ItemsOf(kMethodsWithSize));
  form.EnableWhen(shape, method, ItemsOf(kMethodsWithShape));
  form.EnableWhen(distance, method, ItemsOf(kMethodsWithDistance));
  form.EnableWhen({origin, fileName, time}, method, ItemsOf(kMethodsWithLabel));
  // Whoever turns to another method is shown all that it offers.
  const auto offersTime = std::make_shared<bool>(false);
  form.On(method, [=] { *offersTime = true; });
  form.On(fileName, [=] { *offersTime = false; });
  form.EnableWhen(time, [=] { return *offersTime || fileName->isChecked(); });
  return width;
}

}  // namespace cutaids
