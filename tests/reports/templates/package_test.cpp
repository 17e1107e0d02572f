#include "base/error.h"
#include "reports/templates/package.h"
#include <gtest/gtest.h>

TEST(OfficePackage, KeepsPartsAndRefusesOtherFiles)
{
    EXPECT_THROW(OfficePackage("no zip"), Error);
    // An empty zip is none either: it has no list of its parts.
    EXPECT_THROW(OfficePackage(QByteArray("PK\5\6", 4) + QByteArray(18, '\0')), Error);
    OfficePackage large;
    large.Write("[Content_Types].xml", "<Types/>");
    EXPECT_NO_THROW(OfficePackage(large.Save()));
    large.Write("xl/worksheets/sheet1.xml", QByteArray(129 << 20, ' ')); // a few kilobytes, packed
    EXPECT_THROW(OfficePackage(large.Save()), Error);
    EXPECT_THROW(ReadXml(QByteArray("<a>").repeated(100000) + QByteArray("</a>").repeated(100000)), Error);
}
