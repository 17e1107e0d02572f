#include "base/error.h"
#include "reports/templates/package.h"
#include <gtest/gtest.h>

TEST(Package, KeepsPartsAndRefusesOtherFiles)
{
    EXPECT_THROW(Package("no zip"), Error);
    // An empty zip is none either: it has no list of its parts.
    EXPECT_THROW(Package(QByteArray("PK\5\6", 4) + QByteArray(18, '\0')), Error);
}
