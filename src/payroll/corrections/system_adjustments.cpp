/*
 * Finds corrections by name and runs them, either those that payroll parameters of type 1000 ask
 * for or a single one that the caller names. RunEnabledSystemAdjustments reads the pending
 * parameters in order and passes each to RunClaimed, which looks first among the functions handed
 * over by other packages and then in the table. A correction from the table runs in one
 * transaction with the clearing of its parameter, so a failure undoes both and it stays pending. A
 * function that was handed over writes by itself, and its parameter is cleared only after it
 * answers true.
 */
#include "payroll/corrections/system_adjustments.h"
#include "core/app.h"
#include "core/db.h"
#include "payroll/corrections/adjustment.h"
#include "payroll/registers/shared_data.h"

namespace {

using namespace adjustments;

struct Entry {
    const char* name;
    Work* work;
    bool tellsWhy = false; // the user reads why it failed
    int installation = 0; // the only customer who has such data; 0: everybody
    bool asks = false; // the built-in administrator decides whether it is written
};

// Lets a retired name succeed, so that RunClaimed clears its parameter; an unknown name would show
// an error and stay pending.
void Nothing(Adjustment&) { }

void Test(Adjustment& adjustment)
{
    const AdjustmentProgress progress(adjustment, 1);
    FwMessageDlg(QStringLiteral("TEST"), DialogType::Information);
}

// The order here has no effect, as entries are found by name without regard to case; parValNum
// decides what runs first.
constexpr Entry kEntries[] = {
    {"Oprava_DovBez", Oprava_DovBez, true},
    {"Oprava_Dovol", Oprava_Dovol, true},
    {"Oprava_PodklDovol", Oprava_PodklDovol},
    {"Oprava_PrumerPPU", Oprava_PrumerPPU},
    {"Oprava_VKD_VKP", Oprava_VKD_VKP},
    {"UPR_090702", UPR_090702},
    {"Oprav_VPN_MDN", Oprav_VPN_MDN},
    {"Oprav_VPN_MDN_2018", Oprav_VPN_MDN_2018},
    {"VPN_HodFond", VPN_HodFond, true},
    {"UPR_100302", UPR_100302},
    {"UPR_100210", UPR_100210},
    {"UPR_1502xx", UPR_1502xx},
    {"DoplnDnyDoVPA", DoplnDnyDoVPA, true},
    {"UPR_091014", UPR_091014},
    {"UPR_091216", UPR_091216},
    {"KALINDO_DovDalsi", KALINDO_DovDalsi, true, 92},
    {"UPR_1401xx", UPR_1401xx, true},
    {"UPR_1411xx", UPR_1411xx},
    {"ConvertFotoBmp2Jpg", ConvertFotoBmp2Jpg, true},
    {"Lurendo_Zamena_PracPoz_Funkce", Lurendo_Zamena_PracPoz_Funkce, true, 41, true},
    {"FormDelete", FormDelete},
    {"ContextReportRights", ContextReportRights},
    {"Brusmet2Report", Brusmet2Report},
    {"IFSParams", IFSParams},
    {"DoplnDnyDoCisObdobi", DoplnDnyDoCisObdobi, true},
    {"PracKalDoplnFondPd", PracKalDoplnFondPd},
    {"UPR_2512_CZEM", UPR_2512_CZEM, true},
    {"OpravaImportUsrDef", OpravaImportUsrDef},
    {"Zrus_ZKDA_ZKDO", Nothing}, // older databases still name these two
    {"UPR_091114", Nothing},
    {"Test", Test},
};

std::map<QString, std::function<bool(int)>> handedOver; // by their names in small letters

void ShowError(const QString& text) { FwMessageDlg(text, DialogType::Error); }

// In the transaction that runs the correction: two clients that start at once would else both apply it.
bool Claim(int parId)
{
    // The condition parValBool=1 lets one client win. The other waits for the row lock, then finds
    // the parameter cleared and changes no row.
    return GetDB()
               .Run("UPDATE mzdParams SET parValBool=NULL, parValDate=@now, parValFkId=@period WHERE parId=@id AND parValBool=1",
                   {{"now", DateTime::Now()}, {"period", ShdGlob().CurrentPeriod().obdId}, {"id", parId}})
               .affected
        > 0;
}

// `parId` is the parameter that asks for it; 0: none does.
bool RunClaimed(const QString& name, int parId, int closedMonth, AdjustmentObserver& observer)
{
    // Functions handed over go first, so one of them replaces a table entry of the same name.
    if (const auto own = handedOver.find(name.toLower()); own != handedOver.end()) {
        const bool isDone = own->second(closedMonth);
        if (isDone && parId > 0) Claim(parId);
        return isDone;
    }
    const auto* const entry = std::ranges::find_if(
        kEntries, [&](const Entry& one) { return name.compare(QLatin1StringView(one.name), Qt::CaseInsensitive) == 0; });
    if (entry == std::end(kEntries)) {
        ShowError(QStringLiteral("Systémová úprava:\r\n\r\nFce \"%1\" nenalezena").arg(name));
        return false;
    }
    // A correction meant for another customer is still claimed and answers true; only its work is
    // skipped.
    const bool concernsUs = entry->installation == 0 || entry->installation == GetApp().GetInstallationType();
    // Asked before the transaction begins, so no lock is held while the administrator decides. A
    // refusal leaves it pending without an error.
    if (concernsUs && entry->asks && GetApp().IsBuiltInAdmin()
        && FwMessageDlg(QStringLiteral("Zapsat?"), DialogType::Confirmation, mbYesNo) != DialogResult::Yes)
        return false;
    try {
        return GetDB().RunInTransaction([&] {
            // True all the same: the other client has changed the database, so the caller has to
            // read it again.
            if (parId > 0 && !Claim(parId)) return true; // somebody else was faster
            Adjustment adjustment(observer);
            if (concernsUs) entry->work(adjustment);
            return true;
        });
    } catch (const Error& error) {
        const QString reason = entry->tellsWhy ? "\r\n\r\n" + error.Text() : QString();
        ShowError(QStringLiteral("Došlo k chybě v systémové úpravě \"%1\"%2 !!!!").arg(name, reason));
        return false;
    }
}

}

int Adjustment::LastClosed() { return int(GetDB().Value("SELECT MAX(obdId) FROM cisObdobi WHERE obdStav=2").ToInt()); }

void Adjustment::Reopen() { GetDB().Run("UPDATE cisObdobi SET obdStav=0 WHERE obdAktualni=1"); }

ResultSet Adjustment::Rows(const QString& select, const std::vector<SqlParameter>& parameters)
{
    return std::move(GetDB().Run(select, parameters).sets.at(0));
}

void SetSystemAdjustment(const QString& name, std::function<bool(int closedMonth)> work) { handedOver[name.toLower()] = std::move(work); }

bool RunSystemAdjustment(const QString& name, AdjustmentObserver& observer)
{
    // With 0 no parameter is claimed, so one that asks for this name stays pending.
    return RunClaimed(name, 0, ShdGlob().LastClosedPeriod().obdId, observer);
}

bool RunEnabledSystemAdjustments(AdjustmentObserver& observer, const QString& name)
{
    if (!name.isEmpty()) return RunSystemAdjustment(name, observer);
    // Kept premiums name the month that was closed, and may wait for longer than the next closing.
    const ResultSet pending = Adjustment::Rows(
        "SELECT parId, parValText, parValNum, CASE WHEN parValFkId<@closed THEN parValFkId ELSE @closed END FROM mzdParams WHERE "
        "par_tpId=1000 AND parValBool=1 AND (parValFkId IS NULL OR parValFkId=@period OR parValFkId<@period AND parValText=@premiums) "
        "ORDER BY parValNum, parId",
        {{"closed", ShdGlob().LastClosedPeriod().obdId}, {"period", ShdGlob().CurrentPeriod().obdId},
            {"premiums", kKeptPremiumsAdjustment}});
    bool anyRan = false;
    for (int row = 0; row < pending.Rows(); ++row) {
        const bool done =
            RunClaimed(pending.At(row, 1).ToText(), int(pending.At(row, 0).ToInt()), int(pending.At(row, 3).ToInt()), observer);
        anyRan |= done;
        // With numbers 0, 10 and 20, a failure of 10 holds back 20, while a failure of 0 holds
        // back nothing.
        if (!done && pending.At(row, 2).ToDouble() > 0) break; // those behind it build on it
    }
    return anyRan;
}
