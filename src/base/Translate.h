// English texts of the program in the user's language.
#pragma once

#include <string>
#include <string_view>

// Looks the text up, without blanks around it, in the language file; an unknown text stays English.
// Only for the program's own texts: never for names that the user gave.
std::string TranslateText(std::string_view english);

void ReloadLanguageFile();
void FlushLanguageFile();
void SetCollectMode(bool on);  // while on, texts that the language file lacks are added to it
