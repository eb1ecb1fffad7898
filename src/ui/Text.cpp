#include "ui/Text.h"

#include "base/Translate.h"

QString Translated(std::string_view english) { return FromUtf8(TranslateText(english)); }

QString Caption(std::string_view english) { return Translated(english).replace('&', "&&"); }
