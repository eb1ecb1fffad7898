// What windows remember: the values of their controls, their place, and how large the user wants
// them.
#pragma once

#include <QAbstractButton>
#include <optional>
#include <string>
#include <string_view>

// A file below the settings folder: SettingsFile("TBin/Profiles.ini").
std::string SettingsFile(std::string_view name);
// What the user has set for all tools at once.
inline constexpr std::string_view CommonSettings = "C:/Zelk/Zelk/ini/TZelkMainFm/config.ini";
// Where a window keeps its values, in section "Form". The window's class names the folder.
std::string SettingsFileOf(const QWidget& window);

// The controls that have a name of their own, in the order of their making. Settings, units and the
// busy state all walk this list.
std::vector<QWidget*> NamedControls(const QWidget& root);
bool TakesInput(const QWidget* control);  // unlike a group, a label or a preview

enum SettingsAction { kSave = 1, kLoad = 2, kSkipLists = 4 };

// Saves or loads the control itself and all controls on it, by their names. What the file lacks or
// spells wrongly leaves the control as it is; a file that can't be used costs no value and stops
// nothing. Without a file: the window's own.
void SaveLoadFormSettings(QWidget& control, int action, std::string_view file = {},
                          std::string_view section = "Form");

using SettingsValues = std::vector<std::pair<std::string, std::string>>;
SettingsValues ValuesToStore(QWidget& control);  // tells whether a value has changed

// One number of a settings file. A file that can't be read has none.
int ReadSetting(std::string_view file, std::string_view section, std::string_view key,
                int otherwise);

// Controls are stored unless told otherwise.
void SetStored(QWidget* control, bool stored);

// How a button stands without what typed numbers have made of it. It is stored with the value, for
// the buttons of which TypedChoice::KeepByHand keeps it.
bool TickedByHand(const QAbstractButton* button);
void SetTickedByHand(QAbstractButton* button, bool ticked);

// The item of a list that made way for the one that a typed number has chosen. It is stored with
// the value.
std::optional<int> ReplacedItem(const QWidget* list);
void SetReplacedItem(QWidget* list, std::optional<int> item);

// Sets the item that a list shows when a settings file says that none is chosen. Without this call
// the list shows the item with which Rows made it.
void SetNoItem(QWidget* list, int item);

// Where the window stood when it was closed, as far as the common settings ask for it.
void RestoreFormPosition(QWidget& form, bool positionOnly = false);
void SaveFormPosition(const QWidget& form);

// Where the window stands without its frame: on X11 a window comes back higher by the frame's title
// when its place is that of the frame.
QPoint PlaceOf(const QWidget& form);
void PlaceForm(QWidget& form, QPoint place);

// How much larger than usual the user wants the tool windows: 100 to 200 percent.
int GetScaleFactor();
void SetScaleFactor(int percent);  // for windows made from now on
int Scaled(int pixels);
int ForLetters(int pixels, const QWidget& widget);  // also where the system's letters are larger
