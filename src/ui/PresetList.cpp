#include "ui/PresetList.h"

#include "base/IniFile.h"
#include "base/Message.h"
#include "base/Paths.h"
#include "base/Translate.h"
#include "base/Utf8.h"
#include "ui/Form.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/UnattendedStep.h"

std::optional<std::string> AskPresetName(const QComboBox& presets, const std::string& proposal,
                                         bool replaces) {
  const auto answer = AskText(TranslateText("Preset name"), proposal);
  const std::string name(Trim(answer.value_or("")));
  if (name.empty()) return std::nullopt;
  if (name.find_first_of("]\r\n") != std::string::npos || name[0] == '[' || name[0] == ';') {
    ShowError(TranslateText("This name can't be used."));
    return std::nullopt;
  }
  for (int i = 0; i < presets.count(); ++i) {
    if (i == presets.currentIndex() || !SameName(presets.itemText(i).toStdString(), name)) continue;
    if (!replaces) {
      ShowError(TranslateText("A preset of this name exists."));
      return std::nullopt;
    }
    const std::string question = TranslateText("A preset of this name exists. Replace it?");
    const Answer replace = ShowMessage(MessageKind::kQuestion, question, Buttons::kYesNo);
    return replace == Answer::kYes ? std::optional(name) : std::nullopt;
  }
  return name;
}

// A file that can't be read is left as it is; the window works without presets.
static IniFile ReadPresets(const std::string& file) {
  try {
    return IniFile::Read(ProductPath(file));
  } catch (const std::exception&) {
    return {};
  }
}

PresetList::PresetList(TForm& form, PresetOptions options)
    : ItemList({.title = options.title}), form_(form), options_(std::move(options)) {
  const std::string folder = options_.file.substr(0, options_.file.find('/') + 1);
  options_.chosen = SettingsFile(options_.chosen.empty() ? folder + "Config.ini" : options_.chosen);
  options_.file = SettingsFile(options_.file);
  SetStored(this, false);
  menu_ = new PopupMenu(form);
  PopupMenu* items = options_.submenu.empty() ? menu_ : menu_->Menu(options_.submenu);
  const auto item = [=, this](const char* name, const std::string& caption, auto choose) {
    if (!caption.empty()) items->Item(name, caption, [=, this] { (this->*choose)(); });
  };
  item(options_.names.save, options_.save, &PresetList::StorePresent);
  item(options_.names.add, options_.add, &PresetList::Add);
  item(options_.names.remove, options_.remove, &PresetList::Delete);
  item(options_.names.rename, options_.rename, &PresetList::Rename);
  connect(this, &QComboBox::activated, this, [this] { Guarded([this] { LoadChosen(); }); });
  // Adding, deleting and renaming give presets other numbers, also where Cancel saves nothing.
  connect(&form, &QDialog::finished, this, [this] {
    if (opened_ < 0 && !UnattendedStep::PressesButton()) KeepNumber();
  });
}

void PresetList::Hold(const Controls& controls) { held_ = controls.all; }

void PresetList::PassOver(const Controls& controls) {
  for (QWidget* control : controls.all) {
    for (const auto& value : ValuesToStore(*control)) unasked_.insert(value);
  }
}

void PresetList::Save() { SaveAs(NameToStore()); }

void PresetList::StorePresent() { Store(NameToStore(), NameToStore()); }

// Unlike Save, it throws when the file can't be written. The former name goes; of a preset that is
// replaced, it may have had other capitals.
void PresetList::Store(const std::string& name, const std::string& former) {
  IniFile file = IniFile::Read(ProductPath(options_.file));
  if (!SameName(name, former)) file.Erase(name);
  file.Rename(former, name);
  for (const auto& [key, value] : HeldValues()) file.Set(name, key, value);
  file.Write();
  SaveAs(name);
}

// What other windows keep in the same section stays there.
void PresetList::SaveAs(const std::string& name) {
  for (QWidget* control : held_) SaveLoadFormSettings(*control, kSave, options_.file, name);
  Remember(name);
}

SettingsValues PresetList::HeldValues() const {
  SettingsValues values;
  for (QWidget* control : held_) std::ranges::move(ValuesToStore(*control), back_inserter(values));
  return values;
}

void PresetList::Remember(const std::string& name) {
  stored_ = {name, HeldValues()};
  unasked_ = {stored_.second.begin(), stored_.second.end()};
}

void PresetList::Load() {
  form_.Filling([this] {
    for (QWidget* control : held_) SaveLoadFormSettings(*control, kLoad, options_.file, Name());
  });
  form_.ValuesLoaded();
  Remember(Name());
  // What the preset lacks stays on the screen as it was, and closing the window must save it.
  const IniFile file = ReadPresets(options_.file);
  std::erase_if(stored_.second, [&](const auto& value) { return !file.Get(Name(), value.first); });
}

// Whoever chooses the same one again has only looked at the list. Steps without a person mean a
// choice to load its values.
void PresetList::LoadChosen() {
  const std::string chosen = Name(), former = stored_.first;
  if (chosen == former && !UnattendedStep::SetsValue()) return;
  setCurrentText(FromUtf8(former));  // It stays chosen unless the user leaves it.
  if (!MayLeave()) return;
  setCurrentText(FromUtf8(chosen));
  Load();
}

// Another unit is no change to save. The names of all lists of units end with that word.
bool PresetList::MayLeave(Buttons buttons) {
  const bool changed = std::ranges::any_of(HeldValues(), [this](const auto& value) {
    return !value.first.ends_with("Units") && !unasked_.contains(value);
  });
  const std::string name = stored_.first;  // none: all are deleted, so nothing can be lost
  const auto save = [&] { Store(name, name); };
  return !changed || name.empty() || AgreesToLeave(name, save, "Save the changes to", buttons);
}

void PresetList::Choose(int number) {
  setCurrentIndex(std::clamp(number - 1, 0, count() - 1));
  Load();
}

void PresetList::Open() {
  Refill({});
  if (count() == 0) addItem(FromUtf8(options_.nameIfNone));
  opened_ = ReadSetting(options_.chosen, options_.section, options_.key, 0);
  Choose(opened_ + 1);
}

// Another window may have changed, renamed or deleted the preset since it was loaded. It may also
// have chosen another one, which holds unless this window was worked in.
void PresetList::Close() {
  const bool changed = stored_ != std::pair(Name(), HeldValues());
  if (changed) Save();
  if (changed || currentIndex() != opened_) KeepNumber();
}

void PresetList::KeepNumber() {
  Refill(Name());
  opened_ = currentIndex();
  if (ReadSetting(options_.chosen, options_.section, options_.key, 0) != opened_)
    IniWriteInteger(options_.chosen, options_.section, options_.key, opened_);
}

void PresetList::Refill(const std::string& chosen) {
  std::vector<std::string> names = ReadPresets(options_.file).Sections();
  if (!chosen.empty() && std::find(names.begin(), names.end(), chosen) == names.end())
    names.push_back(chosen);
  if (options_.sorted) {
    std::stable_sort(names.begin(), names.end(), [](const std::string& a, const std::string& b) {
      return FoldCase(a) < FoldCase(b);
    });
  }
  clear();
  for (const std::string& name : names) addItem(FromUtf8(name));  // never translated
  setCurrentIndex(
      std::max(0, findText(FromUtf8(chosen), Qt::MatchExactly | Qt::MatchCaseSensitive)));
  opened_ = -1;  // Its number may now be that of another preset.
}

// What was typed is meant for the new preset, so Enter leaves the former one alone. But one that
// was never stored would go from the list.
void PresetList::Add() {
  const std::string proposal = options_.proposal.empty() ? "" : Name() + options_.proposal;
  const std::string name = AskPresetName(*this, proposal, options_.replaces).value_or(Name());
  const bool isStored = !ReadPresets(options_.file).Sections().empty();
  const Buttons buttons = isStored ? Buttons::kNoYesCancel : Buttons::kYesNoCancel;
  if (name == Name() || (!SameName(name, Name()) && !MayLeave(buttons))) return;
  Store(name, name);
  Refill(name);
}

void PresetList::Rename() {
  const std::string before = Name();
  if (before.empty()) return;
  const std::string name = AskPresetName(*this, before, options_.replaces).value_or(before);
  if (name == before) return;
  Store(name, before);
  Refill(name);
}

// The next preset is loaded at once: the values on the screen are those of the deleted one, and
// closing the window would save them into it.
void PresetList::Delete() {
  if (count() == 0 || !AgreesToDelete(Name())) return;
  IniFile file = IniFile::Read(ProductPath(options_.file));
  file.Erase(Name());
  file.Write();
  Refill({});
  Load();
}
