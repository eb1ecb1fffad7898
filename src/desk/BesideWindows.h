// Lets one thread drive the windows that live in another.
#pragma once

#include <QApplication>
#include <chrono>
#include <exception>
#include <functional>

void FilterQtMessages();  // before the application is made

// An application whose event handlers may throw: the user reads the message, and the program goes
// on.
class GuardedApplication : public QApplication {
 public:
  using QApplication::QApplication;
  bool notify(QObject* receiver, QEvent* event) override;
};

// Does the work in the windows' thread and returns when the windows wait for input again: the work
// is then done, or shows a modal window. Throws what the work threw, and StepError when the windows
// give no sign of life for a minute.
void InWindowsThread(const std::function<void()>& work);

// Lets the present call of InWindowsThread end with this exception.
void FailStep(std::exception_ptr failure);

void SetPatience(std::chrono::milliseconds patience);  // InWindowsThread's time limit
