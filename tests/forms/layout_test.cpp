/*
 * Checks how a screen's look is built up from what is stored in the database and what the user's
 * rights allow. Grid layouts are arranged, saved and read back from a newly opened screen or into
 * a second grid, so the comparison covers what went through the store. Access is applied in two
 * steps, first the stored description and then the right, and later attempts to widen it must
 * fail. The last test runs the whole path, from rows in the description tables through login,
 * grants and opening to the controls and the data.
 */
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/page_control.h"
#include "controls/pivot_data.h"
#include "forms/control_metadata.h"
#include "forms/form_storage.h"
#include "forms_test.h"

namespace {

// A snapshot of the parts of a grid that the tests compare. Equality covers the four fields, so
// the order of the visible columns counts too. `sorted` holds the field names with a space after
// each, such as "name ", and says nothing of the direction.
struct Layout {
    QStringList columns;
    int width;
    bool footer;
    QString sorted;
    bool operator==(const Layout&) const = default;
};

// GoogleTest finds this by argument-dependent lookup, so it has to stay in the namespace of
// Layout. A failed comparison then prints readable values instead of raw bytes.
void PrintTo(const Layout& l, std::ostream* out)
{
    *out << l.columns.join(',').toStdString() << ' ' << l.width << ' ' << l.footer << ' ' << l.sorted.toStdString();
}

Layout LayoutOf(const TfrmItems& form)
{
    TfwGridView& view = form.View();
    // Only the width of "name" is recorded. The column list and the sort string start empty and
    // are filled by the two loops below.
    Layout layout{{}, view.GetColumnByFieldName("name")->Width(), view.OptionsView.Footer(), {}};
    for (const TfwGridColumn* column : view.VisibleItems()) layout.columns.append(column->FieldName());
    for (const GridDataColumn* column : view.DataController.SortedColumns()) layout.sorted += column->FieldName() + ' ';
    return layout;
}

// Changes something behind each field of Layout: "amount" goes first, "kind" drops out of the
// visible columns, "name" gets the width and the sorting, and the footer appears. A part that
// fails to be stored therefore shows up as a difference.
void Arrange(TfrmItems& form, int width)
{
    TfwGridView& view = form.View();
    view.GetColumnByFieldName("amount")->SetIndex(0);
    view.GetColumnByFieldName("kind")->SetVisible(false);
    view.GetColumnByFieldName("name")->Width = width;
    view.GetColumnByFieldName("name")->SetSortOrder(SortOrder::Descending);
    view.OptionsView.Footer = true;
}

}

TEST_F(FormsTest, LayoutsAreTheUsersElseTheDefault)
{
    // Closes the screen before opening it, because OpenForm returns false for one that is still
    // open and would not build it again from the stored layout.
    const auto open = [this]() -> TfrmItems& {
        if (TfrmItems* before = Items()) before->CloseForm();
        Settle();
        EXPECT_TRUE(GetForms()->OpenForm("frmItems"));
        return *Items();
    };
    OpenMainWindow();
    const Layout bare = LayoutOf(open());
    Arrange(*Items(), 111);
    const Layout common = LayoutOf(*Items());
    EXPECT_NE(common, bare);
    Items()->SaveLayout(); // by an administrator: for everybody
    EXPECT_EQ(LayoutOf(open()), common);
    // The main window goes before the login changes; the next user gets one of their own.
    main.reset();

    LogInAs("jana");
    OpenMainWindow();
    EXPECT_EQ(LayoutOf(open()), common);
    // Since the common layout already has the other changes, the width, 222 against 111, is all
    // that tells jana's layout from it.
    Arrange(*Items(), 222);
    const Layout own = LayoutOf(*Items());
    Items()->SaveLayout();
    Items()->SaveLayout(); // one row all the same
    EXPECT_EQ(LayoutOf(open()), own);
    // One row is the administrator's for everybody, the other is jana's. A third would mean that
    // her second save added a row instead of replacing the first.
    EXPECT_EQ(GetDB().GetInt("SELECT COUNT(*) FROM _PropertyStore"), 2);
    Items()->DeleteLayout();
    EXPECT_EQ(LayoutOf(*Items()), own); // until it is opened again
    EXPECT_EQ(LayoutOf(open()), common);

    // Without a WHERE this spoils whatever rows remain. An unreadable layout must give the
    // built-in look again, and the check below wants that to happen without a message to the user.
    GetDB().Run("UPDATE _PropertyStore SET pseStore=CAST('nonsense' AS varbinary(MAX))");
    EXPECT_EQ(LayoutOf(open()), bare);
    EXPECT_TRUE(observer.messages.isEmpty()) << observer.messages.join('|').toStdString();
}

TEST_F(FormsTest, BandedColumnsFindTheirPlaces)
{
    OpenMainWindow();
    // Both grids come from here, so their items carry equal object names, "grdViewa" to
    // "grdViewd", and differ only in the number of bands asked for.
    const auto make = [](int bands) {
        auto grid = std::make_unique<TfwGrid>();
        TfwGridView& view = grid->AddView("TfwGridBandedTableView", "grdView");
        while (view.Bands.Count() < bands) view.Bands.Add();
        for (const char* name : {"a", "b", "c", "d"}) view.CreateItem().setObjectName(QString("grdView") + name);
        return grid;
    };
    // Writes the last letter of each column's name, band by band. The space is added in the loop
    // header, so an empty band leaves its mark too. The arrangement below puts c in band 1 and d
    // before a in band 2, which reads "c da ".
    const auto places = [](TfwGrid& grid) {
        QString all;
        const TfwGridView& view = *grid.Views().front();
        for (int band = 0; band < view.Bands.Count(); ++band, all += ' ')
            for (const TfwGridColumn* column : view.Bands.Items(band).Columns()) all += column->objectName().back();
        return all;
    };
    const auto before = make(3);
    TfwGridView& view = *before->Views().front();
    view.Items(0).SetBandIndex(2);
    view.Items(3).SetBandIndex(2);
    // Places d ahead of a, so the order inside a band has to be restored as well as the band
    // itself.
    view.Items(3).SetColIndex(0);
    view.Items(2).SetBandIndex(1);
    view.Bands.Items(1).Width = 77;
    // Two storages of the same form name: `restored` can know the arrangement only through what
    // `stored` has saved.
    TfwFormStorage stored("frmItems"), restored("frmItems");
    stored.AddGrid(*before);
    stored.SaveStore("X", 0, "podmínka");
    // Asked for one band against three, so loading has to add the missing bands before the columns
    // can find their places.
    const auto after = make(1);
    restored.AddGrid(*after);
    restored.LoadStore("X", 0, {}); // another condition: nothing
    EXPECT_NE(places(*after), places(*before));
    restored.LoadStore("X", 0, "podmínka");
    EXPECT_EQ(places(*after), places(*before));
    EXPECT_EQ(after->Views().front()->Bands.Items(1).Width(), 77);
}

// Applies a stored description and then a right to a control. The result keeps the stricter of
// both: a locked control stays locked under the full right, and a hidden one stays hidden.
TEST_F(FormsTest, DescriptionAndRightTogetherGiveNoMoreThanEither)
{
    // Kinds of stored description. The call of ApplyControlRow turns them into flags: kHidden
    // clears `visible`, kLocked clears `editable`, kMandatory sets `mandatory`, and kOpen changes
    // none of these.
    enum { kNone, kLocked, kOpen, kMandatory, kHidden };
    const struct {
        int stored;
        Right right;
        // The flags expected in the end. They are independent bits: a mandatory control stays
        // mandatory when locked, and a hidden one under a read-only right still carries
        // faReadOnly. Only Right::None leaves 0.
        int access;
    } cases[] = {
        {kOpen, Right::Full, faVisible},
        {kOpen, Right::ReadOnly, faVisible | faReadOnly},
        {kOpen, Right::None, 0},
        {kLocked, Right::Full, faVisible | faReadOnly},
        {kHidden, Right::Full, 0},
        {kHidden, Right::ReadOnly, faReadOnly},
        {kMandatory, Right::ReadOnly, faVisible | faReadOnly | faMandatory},
        {kMandatory, Right::Full, faVisible | faMandatory},
    };
    QWidget form;
    for (const auto& c : cases) {
        // A new control for every case, because what NarrowAccess takes away stays away and would
        // leak into the next case.
        TfwCheckBox control(&form);
        ApplyControlRow(control,
            {.visible = c.stored != kHidden, .editable = c.stored != kLocked, .mandatory = c.stored == kMandatory, .shortText = "Voják"},
            {}, false);
        NarrowAccess(control, c.right);
        EXPECT_EQ(control.GetAccess(), c.access) << c.stored << ' ' << int(c.right);
        // The parent is never shown, so isVisible() would be false throughout. isHidden() tells
        // whether the control itself was hidden.
        EXPECT_EQ(control.isHidden(), !(c.access & faVisible));
    }
}

// Screens show, enable and open by rules of their own, also after the rights were applied.
TEST_F(FormsTest, WhatRightsTookAwayStaysAway)
{
    QWidget form;
    TfwButton hidden(&form), locked(&form);
    QAction action;
    TfwPageControl pages(&form);
    TfwTabSheet first(&pages), denied(&pages);
    // The page about to be denied is the current one, so losing the right must also move the user
    // to the first page.
    pages.setCurrentIndex(1);
    for (QObject* const control : std::initializer_list<QObject*>{&hidden, &action, &denied}) NarrowAccess(*control, Right::None);
    NarrowAccess(locked, Right::ReadOnly);
    EXPECT_EQ(pages.GetActivePage(), &first);

    // Qt's setEnabled isn't virtual, so through a QWidget pointer its own version runs. The locked
    // button has to end up disabled even then.
    for (QWidget* const control : std::initializer_list<QWidget*>{&hidden, &locked}) {
        control->setEnabled(true);
        control->setVisible(true);
    }
    hidden.SetAccess(faVisible);
    hidden.show();
    action.setVisible(true);
    denied.SetTabVisible(true);
    pages.SetActivePage(&denied);
    EXPECT_TRUE(hidden.isHidden());
    EXPECT_TRUE(!locked.isHidden() && !locked.isEnabled());
    EXPECT_FALSE(action.isVisible());
    EXPECT_EQ(pages.GetActivePage(), &first);

    TfwGrid grid(&form);
    TfwGridView& view = grid.AddView("TfwGridDBTableView", "grdItemsView");
    TfwGridColumn& column = view.CreateColumn("amount");
    // Grouped before the right is taken, so NarrowAccess has to undo the grouping (-1 means none),
    // and the second attempt below must have no effect.
    column.SetGroupIndex(0);
    NarrowAccess(column, Right::None);
    EXPECT_EQ(column.GroupIndex(), -1);
    column.SetGroupIndex(0);
    EXPECT_EQ(column.GroupIndex(), -1) << "each group would show a value";

    TfwPivotData data;
    TfwPivotField& field = data.AddField("amount");
    NarrowAccess(field, Right::None);
    // Setting the property is still allowed; it is IsShown that has to keep answering no.
    field.Visible = true;
    EXPECT_FALSE(field.IsShown());
}

TEST_F(FormsTest, StoredDescriptionsReachControlsAndData)
{
    QString view;
    GetDB().GetStr("SELECT frmID FROM _Forms WHERE frmName='frmItems'", view);
    // The rows form chains. Column "amount" names the item CASTKA, which leads to format Y with
    // three decimals, and its caption comes from the text of item I. Right R lies under the form's
    // right P and is tied to edName by its text.
    GetDB().Run("INSERT INTO _FormControls "
                "(frcID,frc_frvID,frcParentGrid,frcFieldName,frcVisible,frcEditable,frcMandatory,frcDefValue,frcValidation,"
                "frcIryCode) VALUES "
                "('1',@view,NULL,'edName',1,1,1,'nový',NULL,NULL),('2',@view,'grdItemsView','amount',1,1,0,NULL,'Value<>0','CASTKA'),"
                "('3',@view,'grdItemsView','kind',0,1,0,NULL,NULL,NULL)"
                " INSERT INTO _ItemRepository (iryID,iryCode,iry_fryID,iry_otgID) VALUES ('I','CASTKA','Y',@group)"
                " INSERT INTO _FormatRepository (fryID,fryType,fryFormat) VALUES ('Y','NUMBER','DisplayFormat=#,##0.000')"
                " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (17,1029,'I','Částka'),(4,1029,'1','Název')"
                " INSERT INTO _RightObjects (rigID,rig_obtID,rigObjectID) VALUES ('P',3,@view)"
                " INSERT INTO _RightObjects (rigID,rigParent_rigID,rig_obtID) VALUES ('R','P',2)"
                " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (2,1033,'R','edName')",
        {{"view", view}, {"group", kBaseObjectGroupID}});
    LogInAs("jana");
    GrantForm("P", Grant::Full);
    GrantForm("R", Grant::ReadOnly);
    OpenMainWindow();
    ASSERT_TRUE(GetForms()->OpenForm("frmItems"));
    TfrmItems& form = *Items();
    // Mandatory comes from the description, read-only from right R, although the description
    // itself allows editing and the form's own right is full.
    EXPECT_EQ(form.edName->GetAccess(), faVisible | faReadOnly | faMandatory);
    TfwGridColumn& amount = *form.View().GetColumnByFieldName("amount");
    EXPECT_EQ(amount.DisplayCaption(), "Částka");
    EXPECT_EQ(amount.GetProperties().ClassName(), "TfwNumberEditProperties");
    EXPECT_EQ(amount.TextOf(0), "0,100");
    EXPECT_FALSE(form.View().GetColumnByFieldName("kind")->Visible());

    // Localizing an open form again must replace what was there: a list that only grew would hold
    // three mandatory fields after these passes instead of one.
    for (int pass = 0; pass < 2; ++pass) {
        EXPECT_TRUE(GetForms()->LocalizeForm(form, "frmItems"));
        EXPECT_EQ(form.Data().MandatoryFields.size(), 1u);
        EXPECT_EQ(form.Data().GetDefaultValue("name"), "nový");
    }
    Variant value = 0;
    QString text;
    bool error = false;
    // The stored condition is 'Value<>0', so the value 0 breaks it. In the message the word Value
    // is replaced by the column's caption.
    amount.GetProperties().OnValidate(*form.edName, value, text, error);
    EXPECT_TRUE(error);
    EXPECT_EQ(text, "Nebyla splněna validační podmínka: Částka<>0.");

    // Without the rights nothing new is shown, and what is open stays locked.
    GetDB().Run("DROP TABLE _UsrGrpRights");
    EXPECT_FALSE(GetForms()->LocalizeForm(form, "frmItems"));
    EXPECT_EQ(form.edName->GetAccess(), faVisible | faReadOnly | faMandatory);
    // The screen has to be closed first, as OpenForm returns false for an open one anyway and the
    // refusal would prove nothing about rights.
    form.CloseForm();
    Settle();
    EXPECT_FALSE(GetForms()->OpenForm("frmItems"));
}
