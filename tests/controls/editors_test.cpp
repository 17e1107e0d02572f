#include "controls/button.h"
#include "controls/control_lookup.h"
#include "controls/edit_kinds.h"
#include "controls/form_builder.h"
#include "controls/mask_edit.h"
#include "controls/memo.h"
#include "controls/number_edit.h"
#include "controls/page_control.h"
#include "editor_window.h"
#include <QApplication>
#include <QClipboard>

TEST(Access, LooksFollowTheByte)
{
    const QColor white = Qt::white, grey = kReadOnlyColor, mandatory(0xFF, 0xFF, 0xC0);
    for (int flags = 0; flags < 32; ++flags) {
        SCOPED_TRACE(flags);
        EditorWindow window;
        auto& edit = window.Add<TfwMaskEdit>();
        TfwStyle style;
        style.Color = mandatory;
        edit.SetStyle(style);
        edit.SetAccess(AccessFlags(flags));
        edit.setVisible(true);
        const bool readOnly = flags & kAnyReadOnly;
        EXPECT_EQ(edit.isHidden(), !(flags & faVisible));
        EXPECT_EQ(edit.Style().GetColor(white), readOnly ? grey : flags & faMandatory ? mandatory : white);
        EXPECT_EQ(edit.CanModify(), !(flags & faReadOnly));
        edit.SetAccess(faVisible);
        EXPECT_EQ(edit.isHidden(), !(flags & faVisible)) << "access alone shows nothing again";
    }
}

TEST(Access, PropertiesTurnAnEditorGreyAtOnce)
{
    TfwMaskEdit edit;
    edit.GetProperties().ReadOnly = true;
    EXPECT_EQ(edit.Style().GetColor(Qt::white), kReadOnlyColor);
    edit.Style().Own.Color = Qt::green;
    EXPECT_EQ(edit.Style().GetColor(Qt::white), QColor(Qt::green));
    EXPECT_EQ(GetPropertiesAccess(nullptr), 1);
}

TEST(Editing, RefusedValidationKeepsTheFocus)
{
    EditorWindow window;
    auto& edit = window.Add<TfwMaskEdit>();
    auto& next = window.Add<TfwMaskEdit>();
    edit.GetProperties().OnValidate = [](CustomEdit&, Variant& value, QString& text, bool& error) {
        error = value.ToText().size() < 3;
        text = "Příliš krátké.";
    };
    ASSERT_TRUE(kit::shown(&window));
    edit.setFocus();
    kit::type(edit.Input(), "č");
    kit::key(edit.Input(), Qt::Key_Tab);
    EXPECT_TRUE(edit.Input()->hasFocus());
    next.setFocus(Qt::MouseFocusReason);
    QApplication::processEvents();
    EXPECT_TRUE(edit.Input()->hasFocus());
    EXPECT_EQ(edit.Text(), "č");
    EXPECT_EQ(edit.ErrorText(), "Příliš krátké.");
    EXPECT_TRUE(edit.EditValue().IsNull());
    kit::type(edit.Input(), "áp");
    kit::key(edit.Input(), Qt::Key_Tab);
    EXPECT_TRUE(next.Input()->hasFocus());
    EXPECT_EQ(edit.EditValue(), Variant("čáp"));
}

TEST(Editing, WhoMovesOnDuringADialogHasLeft)
{
    EditorWindow window, dialog;
    auto& edit = window.Add<TfwMaskEdit>();
    auto& next = window.Add<TfwMaskEdit>();
    ASSERT_TRUE(kit::shown(&window));
    edit.setFocus();
    kit::type(edit.Input(), "č");
    ASSERT_TRUE(kit::shown(&dialog));
    EXPECT_TRUE(edit.IsFocused());
    next.setFocus();
    dialog.close();
    ASSERT_TRUE(kit::shown(&window));
    EXPECT_TRUE(kit::becomes([&] { return !edit.IsFocused(); }));
    EXPECT_EQ(edit.EditValue(), Variant("č"));

    // A window that comes forward may give him the focus back: what he types then has to arrive, too.
    const QObject comesForward;
    QObject::connect(qApp, &QApplication::focusChanged, &comesForward, [&](QWidget*, QWidget* now) {
        if (now == next.Input())
            QMetaObject::invokeMethod(
                &edit, [&] { edit.setFocus(); }, Qt::QueuedConnection);
    });
    edit.setFocus();
    ASSERT_TRUE(kit::shown(&dialog));
    next.setFocus();
    dialog.close();
    ASSERT_TRUE(kit::shown(&window));
    ASSERT_TRUE(kit::becomes([&] { return edit.Input()->hasFocus(); }));
    QApplication::processEvents();
    EXPECT_TRUE(edit.IsFocused());
}

TEST(Editing, CutOnlyCopiesFromAReadOnlyEditor)
{
    EditorWindow window;
    auto& edit = window.Add<TfwMaskEdit>();
    edit.SetEditValue("Žižka");
    edit.SetAccess(faVisible | faReadOnly);
    ASSERT_TRUE(kit::shown(&window));
    edit.setFocus();
    edit.SelectAll();
    kit::key(edit.Input(), Qt::Key_X, Qt::ControlModifier);
    EXPECT_EQ(edit.Text(), "Žižka");
    EXPECT_EQ(QApplication::clipboard()->text(), "Žižka");
}

TEST(MaskEdit, ReadsWhatTheMaskAllows)
{
    const struct {
        const char* mask;
        const char* typed;
        Variant value; // null with an error when refused
        bool refused = false;
    } cases[] = {
        {"000 00;1;_", "11000", "110 00"},
        {"000 00;0;_", "11000", "11000"},
        {"000 00;1;_", "110", {}, true},
        {"000 00;1;_", "", {}},
        {">LL<ll", "šárk", "ŠÁrk"},
        {"99/9999;1;_", "12", "12/"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.mask) + " " + c.typed);
        EditorWindow window;
        auto& edit = window.Add<TfwMaskEdit>();
        edit.GetProperties().EditMask = c.mask;
        ASSERT_TRUE(kit::shown(&window));
        edit.setFocus();
        kit::type(edit.Input(), c.typed);
        EXPECT_EQ(edit.PostEditValue(), !c.refused);
        EXPECT_TRUE(edit.EditValue().IsSame(c.value)) << edit.EditValue().ToText().toStdString();
        if (!*c.typed) window.Add<TfwMaskEdit>().setFocus();
        EXPECT_EQ(edit.Text().isEmpty(), !*c.typed) << "the mask's blanks are gone";
    }
}

TEST(Properties, AreCopiedAndReachedByName)
{
    auto source = CreateEditProperties("tfwmaskeditproperties");
    ASSERT_TRUE(source);
    ASSERT_TRUE(source->Find("alignment.horz")->Set("taCenter"));
    EXPECT_FALSE(source->Find("Alignment.Horz")->Set("nowhere"));
    source->SetAccess(5);
    int clicked = 0;
    source->OnButtonClick = [&](CustomEdit&, int) { ++clicked; };
    const auto copy = source->Clone();
    EXPECT_EQ(copy->Find("Alignment.Horz")->Get(), Variant("taCenter"));
    EXPECT_EQ(copy->GetAccess(), 5);
    TfwMemo memo;
    memo.GetProperties().Assign(*source); // another kind: what both have, without the access
    EXPECT_EQ(memo.GetProperties().Alignment(), HorzAlign::Center);
    EXPECT_EQ(memo.GetProperties().GetAccess(), FwDefaultAccess);
    memo.GetProperties().OnButtonClick(memo, 0);
    EXPECT_EQ(clicked, 1);
}

TEST(Binding, EditorAndFieldFollowEachOther)
{
    MemTable table;
    table.Define({{"Jmeno", FieldType::String, 5}, {"Plat", FieldType::Integer}});
    table.AppendRow({"Žofie", 1});
    table.AppendRow({"Řehoř", 2});
    table.Open();
    DataSource source;
    source.SetDataSet(&table);
    EditorWindow window;
    auto& edit = window.Add<TfwDBMaskEdit>();
    int changes = 0;
    edit.GetProperties().OnEditValueChanged = [&](CustomEdit&) { ++changes; };
    edit.BindTo(&source, "Jmeno");
    EXPECT_EQ(edit.Text(), "Žofie");
    table.Next();
    EXPECT_EQ(edit.Text(), "Řehoř");
    EXPECT_EQ(changes, 2);

    ASSERT_TRUE(kit::shown(&window));
    edit.setFocus();
    kit::type(edit.Input(), "Šárkaa"); // one letter more than the field holds
    EXPECT_EQ(table.State(), DataSetState::Edit);
    EXPECT_EQ(table.Value("Jmeno"), Variant("Řehoř"));
    EXPECT_TRUE(table.Post()); // takes what is typed, without leaving the editor
    EXPECT_EQ(table.Value("Jmeno"), Variant("Šárka"));

    table.ReadOnly = true;
    kit::type(edit.Input(), "x");
    EXPECT_EQ(edit.Text(), "Šárka");
    changes = 0;
    table.Close();
    EXPECT_EQ(edit.Text(), "");
    EXPECT_EQ(changes, 0);
}

TEST(Binding, TypingReplacesTheAmountOfTheNextRecord)
{
    MemTable table;
    table.Define({{"Plat", FieldType::Integer}});
    for (const int pay : {1024, 1025}) table.AppendRow({pay});
    table.Open();
    DataSource source;
    source.SetDataSet(&table);
    EditorWindow window;
    auto& edit = window.Add<TfwDBNumberEdit>();
    edit.BindTo(&source, "Plat");
    ASSERT_TRUE(kit::shown(&window));
    edit.setFocus();
    table.Next(); // by a key: the focus stays
    kit::type(edit.Input(), "70");
    EXPECT_TRUE(table.Post());
    EXPECT_EQ(table.Value("Plat"), Variant(70));
}

TEST(Binding, UndoingEndsWithTheRecord)
{
    MemTable table;
    table.Define({{"Titul", FieldType::String, 20}});
    for (int i = 0; i < 2; ++i) table.AppendRow({Variant()});
    DataSource source;
    source.SetDataSet(&table);
    EditorWindow window;
    for (CustomEdit* edit : {static_cast<CustomEdit*>(&window.Add<TfwDBMaskEdit>()), static_cast<CustomEdit*>(&window.Add<TfwDBMemo>())}) {
        table.Open();
        edit->BindTo(&source, "Titul");
        ASSERT_TRUE(kit::shown(&window));
        edit->setFocus();
        kit::type(edit->Input(), "Xy");
        for (int i = 0; i < 2; ++i) kit::key(edit->Input(), Qt::Key_Backspace);
        table.Cancel();
        table.Next();
        kit::key(edit->Input(), Qt::Key_Z, Qt::ControlModifier);
        EXPECT_EQ(edit->Text(), "") << edit->ClassName().toStdString();
        table.Cancel();
        table.Close();
    }
}

TEST(Binding, ARefusedValueStopsPosting)
{
    MemTable table;
    table.Define({{"Plat", FieldType::Integer}});
    table.AppendRow({1});
    table.Open();
    table.FieldByName("Plat").OnValidate = [](Field&, const Variant& value) { return value.ToInt() < 100; };
    DataSource source;
    source.SetDataSet(&table);
    EditorWindow window;
    auto& edit = window.Add<TfwDBMaskEdit>();
    edit.BindTo(&source, "Plat");
    ASSERT_TRUE(kit::shown(&window));
    edit.setFocus();
    kit::type(edit.Input(), "500");
    EXPECT_ANY_THROW(table.Post());
    EXPECT_EQ(table.Value("Plat"), Variant(1));
    EXPECT_EQ(edit.Text(), "500");
    EXPECT_FALSE(edit.ErrorText().isEmpty());
    table.Cancel();
    table.Append();
    kit::type(edit.Input(), "500");
    EXPECT_FALSE(table.IsUntouched());
}

TEST(FormBuilder, NamesAndBindsControls)
{
    MemTable table;
    table.Define({{"kdoPrijmeni", FieldType::String, 30}, {"kdoVojak", FieldType::Boolean}});
    table.AppendRow({"Dvořák", true});
    table.Open();
    DataSource source;
    source.SetDataSet(&table);
    FormBuilder builder([&](const QString&) { return &source; });
    QWidget parent;
    const Node page = Page("tabOsoba", "Osoba",
        {Group("grpUdaje", "Údaje", {Text("kdoPrijmeni", "Příjmení").Max(7).Mandatory(), Check("kdoVojak", "Voják").Hidden()}),
            Text("kdoPrijmeni", "Kdo")});
    QWidget* sheet = builder.Build(page, &parent);
    auto* name = dynamic_cast<TfwDBMaskEdit*>(FindControl(*sheet, "GRPUDAJEkdoPrijmeni"));
    ASSERT_TRUE(name);
    EXPECT_EQ(name->Text(), "Dvořák");
    EXPECT_EQ(name->GetAccess(), faVisible | faMandatory);
    EXPECT_EQ(name->GetProperties().MaxLength(), 7);
    EXPECT_TRUE(FindControl(*sheet, "lblgrpUdajekdoPrijmeni"));
    EXPECT_TRUE(FindControl(*sheet, "lblkdoPrijmeni"));
    EXPECT_TRUE(FindControl(*sheet, "grpUdajekdoVojak")->isHidden());
    EXPECT_EQ(table.FieldByName("kdoPrijmeni").Label(), "Příjmení") << "messages name it as the screen does";
    EXPECT_THROW(builder.Build(Text("kdoPrijmeni", "").Set("Neznama", 1), &parent), Error);
}

TEST(Pages, KeepAPageThatMayNotBeLeft)
{
    TfwPageControl control;
    TfwTabSheet first(&control), second(&control);
    control.OnPageChanging = [](TfwPageControl&, TfwTabSheet&) { return false; };
    control.SetActivePage(&second);
    EXPECT_EQ(control.GetActivePage(), &first);
    control.OnPageChanging = nullptr;
    control.SetActivePage(&second);
    EXPECT_EQ(control.GetActivePage(), &second);
    control.SetHideTabs(true);
    EXPECT_EQ(control.focusPolicy(), Qt::NoFocus);
    EXPECT_EQ(ShiftLuminance(QColor(0xF6, 0xF6, 0xF6)).red(), 0xE1);
    second.SetPageControl(nullptr);
    EXPECT_EQ(control.PageCount(), 1);
}

TEST(Pages, LeadBackToWhatIsRefused)
{
    EditorWindow window;
    auto& pages = window.Add<TfwPageControl>();
    TfwTabSheet first(&pages), second(&pages);
    TfwMaskEdit edit(&first);
    edit.GetProperties().OnValidate = [](CustomEdit&, Variant&, QString&, bool& error) { error = true; };
    ASSERT_TRUE(kit::shown(&window));
    edit.setFocus();
    kit::type(edit.Input(), "č");
    pages.GoToPage(1);
    QApplication::processEvents();
    EXPECT_EQ(pages.GetActivePage(), &first);
    EXPECT_TRUE(edit.Input()->hasFocus());
}

TEST(Button, KeepsAPictureOfItsOwn)
{
    QPixmap red(8, 8), blue(8, 8);
    red.fill(Qt::red);
    blue.fill(Qt::blue);
    QAction action("Uložit", nullptr);
    action.setIcon(red);
    TfwButton button;
    button.SetAction(&action);
    EXPECT_EQ(button.icon().cacheKey(), action.icon().cacheKey());
    button.SetPngImage(QIcon(blue));
    const qint64 own = button.icon().cacheKey();
    action.setIcon(QIcon(red));
    EXPECT_EQ(button.icon().cacheKey(), own);
    button.SetAccess(0);
    EXPECT_TRUE(button.isHidden());
    button.SetAccess(faVisible);
    EXPECT_FALSE(button.isHidden());
}

TEST(Editors, TellTheListBehindThem)
{
    MemTable units;
    units.Define({{"Kod", FieldType::Integer}, {"Nazev", FieldType::String, 40}});
    units.Open();
    DataSource source;
    source.SetDataSet(&units);
    TfwLookupComboBox combo;
    EXPECT_EQ(GetLookupDataSet(&combo), nullptr);
    combo.GetProperties().ListSource = QPointer<DataSource>(&source);
    combo.GetProperties().KeyFieldNames = "Kod";
    combo.GetProperties().ListFieldNames = "Kod;Nazev";
    EXPECT_EQ(GetLookupKeyField(&combo), units.FindField("Kod"));
    SetLookupColumnWidths(combo.GetProperties(), "60;x");
    SetLookupColumnWidths(combo.GetProperties(), ";200");
    EXPECT_EQ(combo.GetProperties().ListColumns()[0].width, 60);
    EXPECT_EQ(combo.GetProperties().PopupWidth(), 260);
}
