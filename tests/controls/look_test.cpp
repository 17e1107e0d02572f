// Every test of controls runs in the program's own look.
#include "controls/look.h"
#include "testkit.h"
#include <QApplication>

namespace {
struct Look : ::testing::Environment {
    void SetUp() override { SetUpLook(*qApp); }
};
[[maybe_unused]] const auto* const kLook = ::testing::AddGlobalTestEnvironment(new Look);
}
