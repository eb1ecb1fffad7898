// The boxes in which a person answers the questions of base/Message.h.
#pragma once

void InstallDialogs();
