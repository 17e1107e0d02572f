/*
 * Resets the rows of ifsParams to a built-in set of usual items and moves the numbering of batches
 * forward. CreateIfsDefinition replaces the rows of one type, or of all types when the type is
 * empty, inside one transaction. A voucher type that was entered outlives this. When type S alone
 * is rebuilt, its switches are derived from the rows of the other types.
 */
#include "exports/interface_definition.h"
#include "core/db.h"
#include "exports/accounting_interface.h"

namespace {

constexpr IfsDefinition kDefinitions[] = {
    {"S", "Systemové parametry", "systémových parametrů"},
    {"D", "Účetní doklady", "účetních dokladů"},
    {"P", "Platby bez faktur", "platebních příkazů"},
    {"Z", "Zaměstnanci", "zaměstnanců"},
};

struct UsualItem {
    const char* type;
    // Stored as ifsStrana. Side 9 is how CreateIfsDefinition finds the row of the voucher type
    // again.
    int side;
    const char *name, *content;
    int kind; // 0 flag, 1 column, 2 constant, 3 special value
};
constexpr char kOff[] = "False", kVoucher[] = "Voucher_type";
constexpr UsualItem kUsualItems[] = {
    {"S", 0, "SYSTEM_ID", "KORVAT", 2},
    {"S", 0, "UCTO", kOff, 2},
    {"S", 0, "PLATBY", kOff, 2},
    {"S", 0, "ZAMEST", kOff, 2},
    {"D", 9, kVoucher, "MZD", 2},
    {"D", 1, "n3", "vucPen", 1},
    {"D", 1, "n5", "vucPen", 1},
    {"D", 2, "n4", "vucPen", 1},
    {"D", 2, "n6", "vucPen", 1},
    {"D", 0, "s1", "vucUcet", 1},
    {"D", 0, "s2", "vucHs", 1},
    {"D", 0, "s11", "CZK", 2},
    {"D", 0, "s19", "vucOpraveno", 1},
    {"P", 0, "d1", "Payment_date", 3},
    {"P", 0, "n1", "vhpCastka", 1},
    {"P", 0, "s1", "Company", 3},
    {"P", 0, "s2", "Payment_id", 3},
    {"P", 0, "s3", "vhpVariabilni", 1},
    {"P", 0, "s4", "vhpBanka", 1},
    {"P", 0, "s5", "vhpUcet1", 1},
    {"P", 0, "s6", "vhpUcet2", 1},
    {"P", 0, "s7", "vhpSpecificky", 1},
    {"P", 0, "s9", "FALSE", 2},
    {"P", 0, "s10", "vhpKonstantni", 1},
    {"P", 0, "s11", "Payment_way", 3},
    {"P", 0, "s12", "*", 2},
    {"P", 0, "s13", "CZK", 2},
    {"P", 0, "s14", "vhpUcetMD", 1},
    {"Z", 0, "COMPANY_PERSON", "True", 0},
    {"Z", 1, "WORK_SCHED_ASSIGN", kOff, 0},
    {"Z", 2, "EMP_EMPLOYED_TIME", kOff, 0},
    {"Z", 3, "COMPANY_PERS_ASSIGN", kOff, 0},
    {"Z", 4, "EMP_JOB_ASSIGN", kOff, 0},
    {"Z", 5, "COMP_PERS_PROP", kOff, 0},
    {"Z", 6, "COMM_METHOD", kOff, 0},
    {"Z", 7, "COMPANY_PERS_COST", kOff, 0},
};

// What is defined already counts as wanted.
constexpr struct {
    // The limits equal the numbers of usual rows, 9 of type D and 15 of type P, so with 14 payment
    // rows PLATBY stays False. Whoever adds usual items has to look at them here too. For ZAMEST a
    // single row set to True is enough.
    const char *name, *condition;
} kSwitches[] = {
    {"UCTO", "(SELECT COUNT(*) FROM ifsParams WHERE ifsParamType='D') >= 9"},
    {"PLATBY", "(SELECT COUNT(*) FROM ifsParams WHERE ifsParamType='P') >= 15"},
    {"ZAMEST", "EXISTS (SELECT * FROM ifsParams WHERE ifsParamType='Z' AND UPPER(ifsPMItem)='TRUE')"},
};

}

std::span<const IfsDefinition> IfsDefinitions() { return kDefinitions; }

int CountIfsItems(const QString& type)
{
    // An empty type equals the first member of the list, so the condition holds for each row.
    return int(GetDB().Value("SELECT COUNT(*) FROM ifsParams WHERE @type IN ('',ifsParamType)", {{"type", type}}).ToInt());
}

void CreateIfsDefinition(const QString& type)
{
    GetDB().RunInTransaction([&] {
        // Has to be read before the DELETE, which removes this row as well. Without such a row MAX
        // gives NULL, and the built-in content is used.
        const Variant voucher = GetDB().Value("SELECT MAX(ifsPMItem) FROM ifsParams WHERE ifsParamType='D' AND ifsStrana=9");
        GetDB().Run("DELETE FROM ifsParams WHERE @type IN ('',ifsParamType)", {{"type", type}});
        qint64 id = GetDB().GetMaxInt("ifsParams", "ifsId");
        std::vector<Variant> cells;
        for (const UsualItem& item : kUsualItems) {
            if (!type.isEmpty() && type != item.type) continue;
            // Compares addresses, not texts: it holds because the table entry was made from
            // kVoucher itself, not from a literal of the same wording.
            const bool keeps = item.name == kVoucher && !voucher.IsEmpty();
            cells.insert(cells.end(), {++id, item.type, item.side, item.name, keeps ? voucher : Variant(item.content), item.kind});
        }
        GetDB().InsertRows("ifsParams", {"ifsId", "ifsParamType", "ifsStrana", "ifsItem", "ifsPMItem", "ifsPMItemType"}, cells);
        // After a rebuild of all types the switches stay False, although the fresh rows would meet
        // all three conditions.
        if (type != QLatin1StringView("S")) return true;
        for (const auto& [name, condition] : kSwitches)
            GetDB().Run(QStringLiteral("UPDATE ifsParams SET ifsPMItem='True' WHERE ifsParamType='S' AND ifsItem='%1' AND %2")
                            .arg(name, condition));
        return true;
    });
}

BatchNumbering MoveIfsNumbering(int number)
{
    BatchNumbering answer = BatchNumbering::Fits;
    GetDB().RunInTransaction([&] {
        const int next = NextIfsBatchId();
        // With 8 as the next number, 5 is Taken, 8 Fits without a placeholder, and 12 gets a
        // placeholder and answers Moved.
        if (number < next) answer = BatchNumbering::Taken;
        if (number <= next) return true;
        AddIfsBatch(number, QStringLiteral("Fiktivní dávka"), 0);
        answer = BatchNumbering::Moved;
        return true;
    });
    return answer;
}
