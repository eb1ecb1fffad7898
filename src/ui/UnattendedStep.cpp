#include "ui/UnattendedStep.h"

int UnattendedStep::deeds_ = 0;
