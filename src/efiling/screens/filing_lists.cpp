#include "efiling/screens/filing_lists.h"
#include "base/code_pages.h"
#include "base/system.h"
#include "base/temp_folder.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "controls/label_edit.h"
#include "core/app.h"
#include "core/db.h"
#include "efiling/attachments.h"
#include "efiling/submission.h"
#include "exports/screens/parts.h"
#include "forms/modal_form.h"
#include "forms/open_file.h"
#include "payroll/registers/shared_data.h"
#include "shell/guard.h"

namespace {

constexpr EditColumn kFindingColumns[] = {
    Band("Protokol o kontrole"), EditColumn{"zprPriznak", "Znak", 60}.ReadOnly(), EditColumn{"zprZprava", "Popis závady", 700}.ReadOnly()};

constexpr EditColumn kAttachmentColumns[] = {EditColumn{"sszprilFileName", "Název", 250}.ReadOnly(),
    EditColumn{"sszprilFileSize", "Velikost", 80}.ReadOnly(), EditColumn{"sszprilFileDate", "Datum", 110}.ReadOnly(),
    {"sszprilNote", "Komentář", 250}, EditColumn{"sszprilWhoIns", "Kdo vložil", 80}.ReadOnly(),
    EditColumn{"sszprilWhenIns", "Kdy vložil", 110}.ReadOnly()};

constexpr char kContents[] = "eipFileContains", kAnswer[] = "eipRetMessage"; // buttons that open them

constexpr EditColumn kBatchColumns[] = {Band("Parametry exportního souboru"), EditColumn{"eipFileName", "soubor", 220}.ReadOnly(),
    EditColumn{"eipUserName", "vytvořil", 80}.ReadOnly(), EditColumn{"eipDatExp", "dne", 110}.ReadOnly(),
    EditColumn{"eipObdobi", "za období", 70}.ReadOnly(), EditColumn{"eipPocExp", "počet záznamů", 90}.ReadOnly(),
    EditColumn{"eipId", "číslo dávky", 80}.ReadOnly(), ButtonColumn(kContents, "obsah"), ButtonColumn(kAnswer, "zpětná zpráva"),
    Band("Stav transakce"), {"eipHodnS2", "identifikátor el. podání", 160},
    EditColumn{"StavPodani", "Stav podání", 100}.Picks("eipHodnS1", "states", "StavText"), {"eipHodnD1", "ke dni", 80}};

// Of the unified report: before the others and behind them
constexpr EditColumn kReportKind[] = {kBatchColumns[0], EditColumn{"eifPodSkup", "Typ", 65}.ReadOnly()};
constexpr EditColumn kReportState[] = {EditColumn{"eipHodnI5", "Kód podání", 75}.ReadOnly()};

}

const char kPensionKinds[] = R"(SELECT Kod, Kod+' - '+Popis AS Popis FROM (VALUES ('1', 'starobní'), ('2', 'invalidní 3. stupně'),
  ('3', 'invalidní částečný (do 31.12.2009)'), ('8', 'invalidní 1. nebo 2. stupně'), ('A', 'cizí charakter starobního'),
  ('B', 'cizí charakter invalidního 3. stupně'), ('C', 'cizí charakter invalidní 1. nebo 2. stupně')) D (Kod, Popis))";

namespace {
// As it left: in code page 1250 when the document says so.
QByteArray BytesOf(const QString& document)
{
    const bool isOfWindows = document.section("?>", 0, 0).contains("Windows-1250", Qt::CaseInsensitive);
    return isOfWindows ? WideToStringCP(document, 1250) : document.toUtf8();
}
}

void RequireChangeable(const FilingType& type, int record)
{
    const QString state = LockingState(type, record);
    if (!state.isEmpty()) throw Error(FillText("Záznam se stavem \"%s\" nelze měnit", {state}));
}

namespace {
QString WhyLocked(const QString& state, const QStringList& confirmed)
{
    return state.isEmpty() || confirmed.contains(state) ? QString() : FillText("Záznam se stavem \"%s\" nelze zrušit", {state});
}
}

QString WhyFilingKept(const FilingType& type, int record, const QStringList& confirmed)
{
    return WhyLocked(LockingState(type, record), confirmed);
}

void FindingList::Show(int record)
{
    if (std::exchange(record_, record) != record) Read();
}

EditedGrid::Setup FindingList::GetSetup() const { return {"Protokol", "infProtokol", "zprId", kFindingColumns}; }

QString FindingList::GetSQL() const
{
    return QStringLiteral("SELECT * FROM infProtokol WHERE zprUloha='%1' AND zpr_kdaId=%2 ORDER BY zprId").arg(type_.code).arg(record_);
}

void AttachmentList::MakePage(QWidget& page)
{
    MakeGrid(page);
    for (const char* const time : {"sszprilFileDate", "sszprilWhenIns"}) FindItem(time)->GetProperties().Find("ShowTime")->Set(true);
    QBoxLayout& rows = Filled(page);
    auto* const caption = new TfwLabel(&page);
    caption->SetCaption(SupportedAttachmentsText());
    rows.addWidget(caption);
    rows.addWidget(GetGrid());
    auto* const buttons = new QHBoxLayout;
    add_ = AddButton(*buttons, page, "btnPrilPridat", "Přidat", [this] { Guarded([this] { Add(); }); });
    remove_ = AddButton(*buttons, page, "btnPrilOdebrat", "Odebrat", [this] { Guarded([this] { Remove(); }); });
    save_ = AddButton(*buttons, page, "btnPrilSave", "Uložit", [this] { Guarded([this] { Rows().Post(); }); });
    cancel_ = AddButton(*buttons, page, "btnPrilCancel", "Zrušit", [this] { Guarded([this] { Rows().Cancel(); }); });
    buttons->addStretch(1);
    Rows().AfterEdit = Rows().AfterCancel = [this](DataSet&) { UpdateButtons(); };
    rows.addLayout(buttons);
}

void AttachmentList::Show(int record, bool isChangeable)
{
    const bool isOther = std::exchange(record_, record) != record;
    isChangeable_ = isChangeable;
    if (isOther) Read();
    UpdateButtons();
}

void AttachmentList::UpdateButtons()
{
    add_->setEnabled(isChangeable_ && record_ > 0 && Rows().RecordCount() < kMostAttachments);
    remove_->setEnabled(isChangeable_ && !Rows().IsEmpty());
    for (TfwButton* const button : {save_, cancel_}) button->setEnabled(Rows().IsEditing());
}

void AttachmentList::RowSaved()
{
    EditedGrid::RowSaved();
    UpdateButtons();
}

bool AttachmentList::CheckBeforePost(DataSet&)
{
    RequireChangeable(type_, record_);
    return true;
}

void AttachmentList::Add()
{
    RequireChangeable(type_, record_);
    if (!AddFilingAttachment(type_.code, record_)) return;
    Read();
    UpdateButtons();
}

void AttachmentList::Remove()
{
    if (Rows().IsEmpty() || !Asks(QStringLiteral("Opravdu odebrat přílohu?"))) return;
    GetDB().RunInTransaction([&] {
        RequireChangeable(type_, record_);
        GetDB().Run("DELETE FROM sszPrilohy WHERE sszprilId=@id", {{"id", Rows().Value("sszprilId")}});
        return true;
    });
    Read();
    UpdateButtons();
}

EditedGrid::Setup AttachmentList::GetSetup() const { return {"Prilohy", "sszPrilohy", "sszprilId", kAttachmentColumns}; }

QString AttachmentList::GetSQL() const
{
    return QStringLiteral(
        "SELECT sszprilId, sszprilFileName, sszprilFileSize, sszprilFileDate, sszprilNote, sszprilWhoIns, sszprilWhenIns FROM "
        "sszPrilohy WHERE sszprilUloha='%1' AND sszpril_ParentId=%2 ORDER BY sszprilId")
        .arg(type_.code)
        .arg(record_);
}

EditedGrid::Setup BatchList::GetSetup() const
{
    if (columns_.empty()) {
        columns_ = type_.IsOfReport() ? JoinColumns(JoinColumns(kReportKind, std::span(kBatchColumns).subspan(1)), kReportState)
                                      : JoinColumns(kBatchColumns, {});
        columns_ = JoinColumns(columns_, more);
    }
    return {"Davky", "eiParams", "eipId", columns_};
}

QString BatchList::GetSQL() const
{
    return QStringLiteral(
        "SELECT eipId, eipFileName, eipUserName, eipDatExp, eipObdobi, eipPocExp, eipHodnS1, eipHodnS2, eipHodnI5, "
        "eipHodnD1, eipHodnD2, eifPodSkup FROM eiParams INNER JOIN eiFormats ON eifId=eip_eifId WHERE eifSkupina='%1' AND "
        "eifPodSkup IN ('%2', '%3') AND eipObdobi%4%5 AND eipPocExp IS NOT NULL ORDER BY eipId DESC")
        .arg(type_.group, type_.code, (second ? *second : type_).code, isOneMonth ? "=" : ">=")
        .arg(from);
}

void BatchList::MakeLists()
{
    QStringList states{QStringLiteral("SELECT 1 AS StavKod, '%1' AS StavText").arg(filing::kNoAnswer)};
    for (const int state : {filing::kSent, filing::kAccepted, filing::kRefused, filing::kCancelled})
        states.append(QStringLiteral("SELECT %1, '%2'").arg(state).arg(filing::StateText(state)));
    AddList("states", states.join(" UNION ALL "), "StavText");
}

QString BatchList::WhyForbidden() const
{
    const bool seesAll = !type_.isOfPeople || ShdGlob().SeesEverybody();
    return seesAll || Rows().Value("eipUserName").ToText() == GetApp().GetUserLogin() ? QString() : QString::fromUtf8(kNeedsEverybody);
}

bool BatchList::AskBeforePost(DataSet& row)
{
    return !asks || !WhyForbidden().isEmpty() || asks(int(row.Value("eipId").ToInt()), row.Value("eipHodnS1").ToText());
}

bool BatchList::CheckBeforePost(DataSet& row)
{
    if (const QString reason = WhyForbidden(); !reason.isEmpty()) throw Error(reason);
    if (row.Value("eipHodnS1").ToText() == filing::StateText(filing::kAccepted) && !row.Value("eipHodnD1").IsNull())
        RequireAcceptance(row.Value("eipHodnD1").ToDate(), FindSending(type_, int(row.Value("eipId").ToInt())));
    before_ = int(GetDB().Value("SELECT eipHodnI5 FROM eiParams WHERE eipId=@id", {{"id", row.Value("eipId")}}).ToInt());
    DataSet& states = GetList("states").GetDataSet();
    row.SetValue("eipHodnI5", states.LookupValue("StavText", {row.Value("eipHodnS1")}, "StavKod"));
    return true;
}

void BatchList::AfterPostHook(DataSet& row)
{
    if (stored) stored(int(row.Value("eipId").ToInt()), before_);
}

void BatchList::ButtonPressed(const QString& column)
{
    if (Rows().IsEmpty()) return;
    if (std::ranges::any_of(more, [&](const EditColumn& one) { return one.isButton && column == one.field; })) return pressed(column);
    if (const QString reason = WhyForbidden(); !reason.isEmpty()) {
        FwMessageDlg(reason, DialogType::Information);
        return;
    }
    const int batch = int(Rows().Value("eipId").ToInt());
    const QString text = GetDB().Value("SELECT " + column + " FROM eiParams WHERE eipId=@id", {{"id", batch}}).ToText();
    if (text.isEmpty()) return;
    const QString file = QStringLiteral("%1%2 %3.xml").arg(MakeHandoverFolder(), Rows().Value("eifPodSkup").ToText()).arg(batch);
    WriteFile(file, BytesOf(text));
    OpenFileOutside(file, QString::fromUtf8(FindColumn(column)->caption));
}

void BatchList::RowSaved()
{
    EditedGrid::RowSaved();
    if (changed) changed();
}

QString BatchList::WhyKept() const
{
    if (const QString reason = WhyForbidden(); !reason.isEmpty()) return reason;
    const QString state = // as it is now: a colleague may have set it
        GetDB().Value("SELECT eipHodnS1 FROM eiParams WHERE eipId=@id AND eipHodnI5 IN (1, 2)", {{"id", Rows().Value("eipId")}}).ToText();
    return WhyLocked(state, confirmed);
}
