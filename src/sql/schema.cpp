#include "sql/schema.h"
#include "sql/names.h"
#include "sql/parser.h"
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>

namespace sql {

namespace {

constexpr std::string_view kRegister = "CREATE TABLE _SchemaScripts (name VARCHAR(200) NOT NULL PRIMARY KEY, hash CHAR(16) NOT NULL, "
                                       "numbered BIT NOT NULL, installed DATETIME NOT NULL)";

std::vector<Script> ReadFolder(const std::filesystem::path& folder)
{
    std::vector<Script> scripts;
    if (!std::filesystem::is_directory(folder)) return scripts;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".sql") continue;
        std::ifstream file(entry.path(), std::ios::binary);
        Script& script = scripts.emplace_back();
        script.name = entry.path().filename().string();
        script.text.assign(std::istreambuf_iterator<char>(file), {});
        if (!file) Fail(kFileError, {entry.path().string(), "nelze přečíst"});
    }
    std::sort(scripts.begin(), scripts.end(), [](const Script& a, const Script& b) { return a.name < b.name; });
    return scripts;
}

// Tells a changed text from the one that ran; line ends don't count.
std::string HashOf(std::string_view text)
{
    constexpr std::string_view kDigits = "0123456789abcdef";
    uint64_t hash = 14695981039346656037u; // FNV-1a
    for (unsigned char c : text) {
        if (c != '\r') hash = (hash ^ c) * 1099511628211u;
    }
    std::string digits;
    for (int shift = 60; shift >= 0; shift -= 4) digits += kDigits[(hash >> shift) & 15];
    return digits;
}

class Upgrading {
public:
    explicit Upgrading(Session& session)
        : session_(session)
    {
        const Result known = session.Execute("SELECT 1 FROM sysobjects WHERE name = '_SchemaScripts'");
        if (known.sets[0].RowCount() == 0) session.Execute(kRegister);
    }

    // False if this very text has run already.
    bool Run(const Script& script, bool numbered)
    {
        const std::string hash = HashOf(script.text);
        const Result known = session_.Execute("SELECT hash FROM _SchemaScripts WHERE name = @name", {{"@name", script.name, {}}});
        const bool isKnown = known.sets[0].RowCount() > 0;
        if (isKnown && known.sets[0].At(0, 0).Text() == hash) return false;
        if (isKnown && numbered) throw SqlError(kUserError, "Skript " + script.name + " se od své instalace změnil.").InModule(script.name);
        session_.Begin();
        try {
            for (const std::string& batch : SplitBatches(script.text)) RunBatch(batch, numbered);
            session_.Execute(isKnown
                    ? "UPDATE _SchemaScripts SET hash = @hash, installed = GETDATE() WHERE name = @name"
                    : "INSERT INTO _SchemaScripts (name, hash, numbered, installed) VALUES (@name, @hash, @numbered, GETDATE())",
                {{"@name", script.name, {}}, {"@hash", hash, {}}, {"@numbered", int64_t{numbered}, {}}});
            session_.Commit();
        } catch (SqlError& error) {
            session_.Rollback();
            error.InModule(script.name);
            throw;
        }
        return true;
    }

private:
    // A routine replaces the one of the same name.
    void RunBatch(const std::string& text, bool numbered)
    {
        if (!numbered) {
            const auto batch = ParseBatch(text);
            if (batch->singleModule) DropOld(batch->statements[0]->As<CreateModuleStatement>());
        }
        session_.Execute(text);
    }

    void DropOld(const CreateModuleStatement& create)
    {
        constexpr std::string_view kWords[] = {
            "VIEW", "FUNCTION", "FUNCTION", "FUNCTION", "PROCEDURE", "TRIGGER"}; // in the order of ModuleKind
        if (!create.alter && !create.orAlter)
            session_.Execute("DROP " + std::string(kWords[static_cast<size_t>(create.module)]) + " IF EXISTS [" + create.name.name + ']');
    }

    Session& session_;
};

}

SchemaScripts ReadScripts(const std::string& folder)
{
    const std::filesystem::path root(folder);
    return {ReadFolder(root / "schema"), ReadFolder(root / "routines")};
}

std::vector<std::string> Upgrade(Session& session, const SchemaScripts& scripts)
{
    std::vector<std::string> ran;
    Upgrading upgrading(session);
    for (const Script& script : scripts.numbered) {
        if (upgrading.Run(script, true)) ran.push_back(script.name);
    }
    for (const Script& script : scripts.routines) {
        if (upgrading.Run(script, false)) ran.push_back(script.name);
    }
    return ran;
}

} // namespace sql
