// What base/ asks of the machine, with Qt: numbers and dates in the user's form, printers,
// programs, the network.
#pragma once

#include <QLocale>

// Called once by the program, when its application object stands.
void InstallDesktop(const QLocale& locale = QLocale::system());

// The clipboard alone, for tests: they must reach no printer, program or network.
void InstallClipboard();
