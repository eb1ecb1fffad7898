#include "base/System.h"

SystemServices& System() {
  static SystemServices services;
  return services;
}
