#include "ui/LocalText.h"

#include <gtest/gtest.h>

#include <QStringEncoder>

#include "ui/Text.h"

namespace {

TEST(LocalText, IsReadAsItsCountryWritesIt) {
  const struct {
    const char *locale, *codePage, *text;
  } cases[] = {{"pl_PL", "windows-1250", "Łukasz Wiśniewski;Kamińska;Müller"},
               {"cs_CZ", "windows-1250", "Jiří Dvořák"},
               {"hu_HU", "windows-1250", "Győző"},
               {"hr_HR", "windows-1250", "Ćiro Petrović"},
               {"ru_RU", "windows-1251", "Иван Ёлкин"},
               {"el_GR", "windows-1253", "Γιώργος"},
               {"tr_TR", "windows-1254", "Işıl Şükrü"},
               {"lt_LT", "windows-1257", "Žydrūnas"},
               {"ja_JP", "Shift_JIS", "山田 太郎"}};
  for (const auto& [locale, codePage, text] : cases) {
    const QByteArray bytes = QStringEncoder(codePage)(FromUtf8(text));
    EXPECT_EQ(DecodeLocalText(bytes.toStdString(), QLocale(locale)), text);
  }
}

TEST(LocalText, FromTheWestIsLeftAlone) {
  const std::pair<const char*, const char*> cases[] = {
      {"pl_PL", "Muñoz"},  {"pl_PL", "Agnès Guèye"}, {"pl_PL", "Søren Kjær"}, {"cs_CZ", "Ångström"},
      {"ru_RU", "Müller"}, {"el_GR", "Müller"},      {"ja_JP", "Müller"},     {"zh_CN", "Müller"},
      {"de_DE", "Müller"}, {"sr_Latn_RS", "Šaša"}};
  for (const auto& [locale, text] : cases) {
    const QByteArray bytes = QStringEncoder("windows-1252")(FromUtf8(text));
    EXPECT_EQ(DecodeLocalText(bytes.toStdString(), QLocale(locale)), std::nullopt) << text;
  }
}

}  // namespace
