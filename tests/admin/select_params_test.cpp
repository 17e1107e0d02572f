// Which parameters a list asks for: ticked and numbered by keys, all or none written.
#include "admin/select_params.h"
#include "admin_test.h"

// Gives the list "L" one valid link and one that isn't, then has SelectParams change them in its
// dialog. Choose lays the keys and the closing button ready before the call, since the dialog runs
// within it, and answers what SelectParams answered. Links reads the valid links afterwards.
struct SelectParamsTest : AdminTest {
    SelectParamsTest()
    {
        OpenMainWindow();
        GetDB().Run(
            "DELETE FROM _DataSetParams; DELETE FROM _Dsp2Object;"
            "INSERT INTO _DataSetParams (dspID,dspCode,dspType) VALUES ('A','Cislo',2),('B','Rok',2),('C','Stredisko',1),('D','Text',1)"
            " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (25,1029,'A','Číslo'),(25,1029,'B','Rok'),"
            "(25,1029,'C','Čtvrtletí'),(25,1033,'D','Only in English')"
            " INSERT INTO _Dsp2Object (dspo_dspID,dspoObjectID,dspoOrder,dspoValid) VALUES ('B','L',7,1),('C','L',1,0),('A','X',1,1)");
    }
    QStringList Links() { return Rows("SELECT dspo_dspID,dspoOrder FROM _Dsp2Object WHERE dspoObjectID='L' AND dspoValid=1 ORDER BY 1"); }
    bool Choose(std::initializer_list<int> keys, const char* button)
    {
        const Steps steps({[&] {
                               if (IsInDialog()) Keys(keys);
                               return IsInDialog();
                           },
            [=] { return Press(button); }});
        return SelectParams("L");
    }
};

TEST_F(SelectParamsTest, AreTickedAndNumberedByKeys)
{
    // In the order of the Czech alphabet: Číslo, Čtvrtletí, Rok.
    constexpr auto kTick = Qt::Key_Space, kNext = Qt::Key_Down;
    // Ticks the first two parameters, but closes without saving: "Rok" keeps its 7.
    EXPECT_FALSE(Choose({kTick, kNext, kTick}, "btnClose"));
    EXPECT_EQ(Links(), QStringList("B|7"));
    // Ticks "Číslo", ticks "Čtvrtletí" and numbers it 3, then takes the tick from "Rok". So A has
    // no number, C has 3 and B is gone.
    EXPECT_TRUE(Choose({kTick, kNext, kTick, Qt::Key_Right, Qt::Key_3, kNext, Qt::Key_Left, kTick}, "btnSave"));
    EXPECT_EQ(Links(), QStringList({"A|", "C|3"}));
    // Saving replaces the links of "L" alone.
    EXPECT_EQ(Rows("SELECT dspo_dspID FROM _Dsp2Object WHERE dspoObjectID='X'"), QStringList("A"));
}
