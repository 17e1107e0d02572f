/*
 * Makes the engine's SqlError exceptions and carries them through SQLite as text. MakeError looks
 * a number up in a fixed table of Czech patterns, and Fill puts the details in place of the
 * markers; Fail throws the outcome. While the exception travels outwards, callers can add the
 * statement, module and line, and the first value given stays. Where only a message string can
 * pass, PackError writes the error into one string and UnpackError on the other side rebuilds it,
 * without the statement text.
 */
#include "sql/error.h"
#include <algorithm>
#include <array>
#include <charconv>

namespace sql {

namespace {

// One row of the table below. The text is a view, so it must point to storage that lives as long
// as the program, as string literals do.
struct StandingText {
    int number;
    std::string_view text;
};

// MakeError searches from the top and takes the first row whose number matches, so two enumerators
// with the same value share one text. %1 to %9 stand for the details by position and may come in
// any order: kRecursiveTypes names %2 before %1. A new pattern must agree with the order in which
// its callers pass the details. A number without a row is allowed, and its first detail then
// becomes the whole text.
constexpr StandingText kTexts[] = {
    {kSyntaxError, "Chybná syntaxe u „%1“ (%2)."},
    {kUnclosedQuote, "Chybí ukončení textu nebo názvu, který začíná %1."},
    {kMustBeFirst, "„%1“ musí být první příkaz dávky."},
    {kTooComplex, "Část příkazu je příliš hluboko vnořená."},
    {kUnknownType, "Neznámý datový typ „%1“."},
    {kBadOption, "„%1“ není známá volba příkazu %2."},
    {kNotSupported, "Tato databáze nepodporuje „%1“."},
    {kFileError, "Databázový soubor „%1“: %2"},
    {kCancelled, "Příkaz byl přerušen."},
    {kTooLongRun, "Příkaz překročil povolenou dobu %1 s."},
    {kComputedProgram, "EXEC (..) bere jen texty a proměnné spojené znakem +. „%1“ uložte nejdřív do proměnné."},
    {kCollationNeeded, "Textový sloupec „%1“ dočasné tabulky „%2“ musí mít COLLATE DATABASE_DEFAULT."},
    {kTemporaryTwice, "Dočasná tabulka „%1“ smí v jedné dávce vzniknout jen jednou, další musí mít jiný název."},
    {kUnreplacedMacro, "Makro „%1“ nemá hodnotu."},
    {kColumnNotGrouped, "Sloupec „%1“ není v agregační funkci ani v klauzuli GROUP BY."},
    {kAggregateNotAllowed, "Agregační funkce zde nesmí být použita."},
    {kUnknownColumn, "Neznámý sloupec „%1“."},
    {kUnknownObject, "Neznámý objekt „%1“."},
    {kAmbiguousColumn, "Nejednoznačný název sloupce „%1“."},
    {kUnknownVariable, "Proměnná „%1“ není deklarována."},
    {kVariableExists, "Proměnná „%1“ už je deklarována."},
    {kColumnCountDiffers, "Počet hodnot neodpovídá počtu sloupců tabulky „%1“."},
    {kUnionColumnCount, "Všechny dotazy spojené operátorem UNION, INTERSECT nebo EXCEPT musí mít stejný počet sloupců."},
    {kInvalidLength, "Funkce %1 dostala neplatnou délku."},
    {kTranslateLengths, "Druhý a třetí parametr funkce TRANSLATE musí být stejně dlouhé."},
    {kInvalidMath, "Funkci %1 nelze pro tuto hodnotu vypočítat."},
    {kInvalidDateParts, "Z hodnot %1 nelze sestavit datum."},
    {kNamedBefore, "Za pojmenovaným parametrem musí být pojmenované i všechny další."},
    {kNotEnded, "Příkaz před „%1“ musí končit středníkem."},
    {kSideEffect, "Funkce smí jen číst a počítat, nesmí v ní být „%1“."},
    {kLastIsReturn, "Poslední příkaz funkce „%1“ musí být RETURN."},
    {kReferencedType, "Cizí klíč „%1“: sloupce „%2“ a „%3“ musí mít stejný typ i délku."},
    {kKeyTooLong, "Sloupec „%1“ tabulky „%2“ nemá omezenou délku, a nesmí proto být v klíči ani v indexu."},
    {kNullableKey, "Sloupec „%1“ tabulky „%2“ musí být NOT NULL, než bude v primárním klíči."},
    {kTooManyRows, "INSERT .. VALUES smí mít nejvýš %1 řádků, víc jich vloží INSERT .. SELECT * FROM (VALUES ..) T (..)."},
    {kTopWithOffset, "TOP a OFFSET nesmí být v jednom dotazu, počet řádků za OFFSET určí FETCH NEXT .. ROWS ONLY."},
    {kOverflow, "Hodnota %1 je mimo rozsah typu %2."},
    {kTextToNumber, "Text „%1“ nelze převést na typ %2."},
    {kTextToDate, "Text „%1“ nelze převést na datum."},
    {kDateOverflow, "Datum „%1“ je mimo povolený rozsah."},
    {kWrongOperandType, "Typ %1 nelze použít pro %2."},
    {kIncompatibleTypes, "Typ %1 nelze použít s typem %2."},
    {kConvertFailed, "Hodnotu typu %1 nelze převést na typ %2."},
    {kArgumentCount, "Funkce %1 má jiný počet argumentů (%2)."},
    {kUnknownFunction, "Neznámá funkce „%1“."},
    {kUnknownQualifier, "Identifikátor „%1“ nelze určit."},
    {kSubqueryColumns, "Poddotaz zde smí vracet jen jeden sloupec."},
    {kSubqueryRows, "Poddotaz vrátil více než jednu hodnotu."},
    {kNullNotAllowed, "Sloupec „%1“ tabulky „%2“ nesmí být prázdný (NULL)."},
    {kConstraintFailed, "Příkaz porušuje omezení „%1“."},
    {kReferencedColumn, "Cizí klíč „%1“ odkazuje na neznámý sloupec „%2“ tabulky „%3“."},
    {kReferencedKey, "Cizí klíč „%1“ odkazuje na sloupce, které v tabulce „%2“ netvoří primární ani jedinečný klíč."},
    {kDuplicateKey, "Tabulka „%1“ už obsahuje záznam se stejným klíčem (%2)."},
    {kDuplicateIndexKey, "Tabulka „%1“ už obsahuje záznam se stejnou hodnotou jedinečného indexu (%2)."},
    {kDivisionByZero, "Dělení nulou."},
    {kTextTooLong, "Text je delší, než dovoluje sloupec „%1“ (%2)."},
    {kLockTimeout, "Databáze je uzamčena jiným uživatelem, čekání bylo ukončeno."},
    {kObjectExists, "Objekt „%1“ už v databázi existuje."},
    {kCannotDrop, "Objekt „%1“ nelze zrušit, protože neexistuje."},
    {kOrderByInDerived, "ORDER BY smí být v poddotazu, pohledu a odvozené tabulce jen spolu s TOP, OFFSET nebo FOR XML."},
    {kDuplicateColumnName, "Sloupec „%1“ je v „%2“ uveden vícekrát."},
    {kColumnWithoutName, "Sloupec %1 v „%2“ nemá název."},
    {kNotACondition, "Místo podmínky je uvedena hodnota (u „%1“)."},
    {kUnknownProcedure, "Neznámá procedura „%1“."},
    {kMissingParameter, "Procedura nebo funkce „%1“ očekává parametr „%2“."},
    {kTooManyArguments, "Procedura nebo funkce „%1“ má příliš mnoho argumentů."},
    {kNestingTooDeep, "Procedury, funkce nebo triggery se volají do příliš velké hloubky."},
    {kUnknownCursor, "Kurzor „%1“ neexistuje."},
    {kCursorNotOpen, "Kurzor „%1“ není otevřen."},
    {kCursorReadOnly, "Kurzor „%1“ je jen pro čtení."},
    {kNoCurrentRow, "Kurzor „%1“ nestojí na žádném řádku."},
    {kCursorExists, "Kurzor „%1“ už existuje."},
    {kNoTransaction, "COMMIT TRANSACTION nemá odpovídající BEGIN TRANSACTION."},
    {kNoTransactionToRollBack, "ROLLBACK TRANSACTION nemá odpovídající BEGIN TRANSACTION."},
    {kCollationConflict, "Nelze porovnat texty s různým řazením (%1 a %2)."},
    {kOperandsDiffer, "Typy %1 a %2 nelze spojit operátorem %3."},
    {kNeedsConvert, "Typ %1 se na typ %2 nepřevádí sám, použijte CONVERT."},
    {kAggregateInside, "Agregační funkce nesmí obsahovat jinou agregační funkci ani poddotaz."},
    {kGroupBySubquery, "GROUP BY nesmí obsahovat agregační funkci ani poddotaz."},
    {kGroupByConstant, "Každý výraz v GROUP BY musí obsahovat sloupec."},
    {kOrderByDistinct, "Spolu s DISTINCT smí ORDER BY obsahovat jen vybírané sloupce."},
    {kOrderByUnion, "Spolu s UNION smí ORDER BY obsahovat jen vybírané sloupce."},
    {kOrderByPosition, "ORDER BY: sloupec s pořadím %1 dotaz nemá."},
    {kOrderByConstant, "ORDER BY nesmí obsahovat konstantu."},
    {kAliasTwice, "Název „%1“ je ve FROM uveden vícekrát."},
    {kTableTwice, "Tabulka „%1“ je ve FROM vícekrát, odlište ji jiným názvem."},
    {kUnknownPrefix, "Předpona „%1“ neodpovídá žádné tabulce dotazu."},
    {kAmbiguousTarget, "Tabulka „%1“ je ve FROM vícekrát, změnu určete jejím aliasem."},
    {kSetTwice, "Sloupec „%1“ je mezi měněnými sloupci vícekrát."},
    {kIdentityUpdate, "Sloupec „%1“ má vlastní číslování a nelze ho měnit."},
    {kSystemTableChange, "Systémové tabulky nelze měnit."},
    {kIntoWithoutName, "Sloupec %1 nové tabulky nemá název."},
    {kIntoNameTwice, "Sloupec „%1“ je v nové tabulce vícekrát."},
    {kMoreColumns, "„%1“ má více sloupců, než je uvedeno názvů."},
    {kFewerColumns, "„%1“ má méně sloupců, než je uvedeno názvů."},
    {kLongTextCompared, "Typy text, ntext a image nelze porovnávat ani řadit, jen IS NULL a LIKE."},
    {kLongTextDistinct, "Typ %1 nelze použít spolu s DISTINCT nebo UNION."},
    {kWrongArgumentType, "Typ %1 nelze použít jako argument %2 funkce %3."},
    {kWindowNotAllowed, "Funkce s OVER smí být jen za SELECT a ORDER BY."},
    {kWindowNeeded, "Funkce %1 musí mít OVER."},
    {kUnknownUserFunction, "Neznámá funkce „%1“."},
    {kTooFewArguments, "Procedura nebo funkce „%1“ má málo argumentů."},
    {kRecursiveTypes, "Sloupec „%2“ rekurzivního dotazu „%1“ má v obou částech různé typy."},
    {kNoAnchor, "Rekurzivní dotaz „%1“ nemá počáteční část."},
    {kMoreInsertColumns, "INSERT uvádí více sloupců než hodnot."},
    {kFewerInsertColumns, "INSERT uvádí méně sloupců než hodnot."},
    {kValuesDiffer, "Řádky za VALUES mají různý počet hodnot."},
    {kAssignAndRead, "SELECT, který plní proměnné, nesmí zároveň vracet data."},
    {kCaseOnlyNull, "Aspoň jeden výsledek výrazu CASE musí být jiný než NULL."},
    {kIdentityInsertOff, "Do sloupce s automatickým číslováním tabulky „%1“ nelze vložit hodnotu, dokud není zapnuto IDENTITY_INSERT."},
    {kIdentityMissing,
        "Do tabulky „%1“ se vkládá se zapnutým IDENTITY_INSERT, hodnotu proto musí dostat i sloupec s automatickým číslováním."},
    {kNoIdentity, "Tabulka „%1“ nemá sloupec s automatickým číslováním."},
    {kIdentityInsertOn, "IDENTITY_INSERT je zapnuto pro tabulku „%1“, nejdřív ho vypněte."},
    {kEndedInTrigger, "Transakce skončila v triggeru. Dávka byla přerušena."},
    {kTransactionLost, "Transakce byla po chybě databáze zrušena; je třeba ji ukončit a začít znovu."},
    {kFetchColumns, "Počet proměnných příkazu FETCH neodpovídá počtu sloupců kurzoru."},
    {kHasDependents, "Na „%2“ závisí „%1“."},
    {kTruncateReferenced, "Tabulku „%1“ nelze vyprázdnit příkazem TRUNCATE, protože se na ni odkazuje cizí klíč."},
    {kFunctionReturnsData, "Příkazy SELECT ve funkci nemohou vracet data volajícímu."},
    {kUserError, "%1"},
};

// First character of a packed error. UnpackError knows its own messages by this alone, so it has
// to be something that an ordinary message does not begin with.
constexpr char kPackMark = '\x01';
// Ends each packed field before the text. It is a control character, so digits can never contain
// it.
constexpr char kFieldMark = '\x1f';

// Copies the pattern once from left to right and puts details in as it goes. Inserted details are
// not scanned again, so a "%2" inside a user's text stays as it is. With the pattern "Typ %1 nelze
// použít pro %2." and the details "int" and "LIKE" the result is "Typ int nelze použít pro LIKE."
std::string Fill(std::string_view pattern, std::initializer_list<std::string_view> details)
{
    std::string text;
    for (size_t i = 0; i < pattern.size(); ++i) {
        // The digit after % becomes a zero-based index: "%1" gives 0 and "%9" gives 8. A % at the
        // very end has no digit and gets SIZE_MAX.
        const size_t detail = pattern[i] == '%' && i + 1 < pattern.size() ? static_cast<size_t>(pattern[i + 1] - '1') : SIZE_MAX;
        // This one test turns away all that is not a marker. "%0" gives -1, which wraps to a huge
        // size_t, and a letter lies above 8 as well. The % is then copied as plain text and the
        // character after it is handled in the next round.
        if (detail > 8) {
            text += pattern[i];
            continue;
        }
        // A marker without a detail leaves nothing behind, so a caller who passes too few details
        // gets a gap in the sentence and no failure.
        if (detail < details.size()) text += details.begin()[detail];
        // Skips the digit; the loop itself skips the %.
        ++i;
    }
    return text;
}

}

// Returns the same object, so calls can be chained on an error that is being caught and thrown
// again. On a temporary the reference is good only until the end of the full expression.
SqlError& SqlError::InStatement(std::string_view statement)
{
    if (statement_.empty()) statement_ = statement;
    return *this;
}

SqlError& SqlError::InModule(std::string_view module)
{
    // An empty name counts as not given, so an outer caller can still fill it in later.
    if (module_.empty()) module_ = module;
    return *this;
}

SqlError& SqlError::AtLine(int line)
{
    // Zero means unknown, so AtLine(0) changes nothing. After AtLine(3) a later AtLine(10) from an
    // outer level leaves 3.
    if (!line_) line_ = line;
    return *this;
}

// Unlike the setters above, this replaces both values on every call, because 16 and 1 are already
// there from the start and nothing marks them as unset.
SqlError& SqlError::WithSeverity(int severity, int state)
{
    severity_ = severity;
    state_ = state;
    return *this;
}

SqlError MakeError(ErrorNumber number, std::initializer_list<std::string_view> details)
{
    for (const StandingText& standing : kTexts) {
        if (standing.number == number) return SqlError(number, Fill(standing.text, details));
    }
    // Numbers without a row, such as kInternalError, come here: the first detail is the whole
    // message, taken literally with no markers replaced. Without details the text is empty.
    return SqlError(number, details.size() ? std::string(*details.begin()) : std::string());
}

void Fail(ErrorNumber number, std::initializer_list<std::string_view> details) { throw MakeError(number, details); }

std::string PackError(const SqlError& error)
{
    const std::string numbers[] = {
        std::to_string(error.Number()), std::to_string(error.Severity()), std::to_string(error.State()), std::to_string(error.Line())};
    std::string packed(1, kPackMark);
    for (const std::string& number : numbers) packed += number + kFieldMark;
    // The text comes last and has no end mark. It is read back as all that remains, so it may
    // itself contain the field mark.
    return packed + error.Module() + kFieldMark + error.Text();
}

bool UnpackError(std::string_view message, SqlError& error)
{
    // Nothing has been written yet, so on false the caller's error keeps its old content.
    if (message.empty() || message[0] != kPackMark) return false;
    message.remove_prefix(1);
    // Cuts the next field off the front of message and returns it without its mark. The result is
    // a view into the caller's string and copies nothing.
    const auto field = [&] {
        // Without another mark, find gives npos and min turns it into the end of the message: the
        // field is then all that is left, and the fields after it come out empty.
        const size_t end = std::min(message.find(kFieldMark), message.size());
        const std::string_view text = message.substr(0, end);
        // Steps over the mark too. The min matters when no mark was found, since end + 1 would
        // then lie past the end, which remove_prefix does not allow.
        message.remove_prefix(std::min(end + 1, message.size()));
        return text;
    };
    std::array<int, 4> numbers{};
    for (int& number : numbers) {
        const std::string_view text = field();
        // from_chars leaves the number alone when it cannot read it, so an empty or unreadable
        // field stays 0 from the initialization above.
        std::from_chars(text.data(), text.data() + text.size(), number);
    }
    // The module has to be cut off before the next line, because the text is whatever is then left
    // in message.
    const std::string module(field());
    error = SqlError(numbers[0], std::string(message));
    // The error was made anew one line above, so the setters that keep an earlier value find
    // theirs empty and take what was packed. A line of 0 stays unknown.
    error.WithSeverity(numbers[1], numbers[2]).AtLine(numbers[3]).InModule(module);
    return true;
}

} // namespace sql
