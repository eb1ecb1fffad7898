// Steps without a person set values and press buttons as people do, but mean only what they say. So
// whoever guesses what a person means by that asks here first.
#pragma once

class UnattendedStep {
 public:
  enum Deed { kSetsValue = 1, kPressesButton = 2, kTicks = kSetsValue | kPressesButton };

  explicit UnattendedStep(Deed deed) { deeds_ |= deed; }  // It lasts as long as this object.
  ~UnattendedStep() { deeds_ = before_; }
  UnattendedStep(const UnattendedStep&) = delete;
  UnattendedStep& operator=(const UnattendedStep&) = delete;

  static bool SetsValue() { return (deeds_ & kSetsValue) != 0; }
  static bool PressesButton() { return (deeds_ & kPressesButton) != 0; }

 private:
  static int deeds_;  // of all steps that go on
  const int before_ = deeds_;
};
