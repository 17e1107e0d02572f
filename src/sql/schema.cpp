#include "sql/schema.h"
#include "sql/names.h"
#include "sql/parser.h"
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <span>

namespace sql {

namespace {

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

enum class RunRule : uint8_t { Numbered, Routine, Data, Definition };

class Upgrading {
public:
    Upgrading(Session& session, std::string registerTable)
        : session_(session)
        , register_(std::move(registerTable))
    {
        ReadRegister();
    }

    // False if there is nothing to do for it: neither its text nor `reliesOn` has changed.
    bool Run(const Script& script, RunRule rule, const std::string& reliesOn)
    {
        return Run(script.name, HashOf(script.text + reliesOn), {&script, 1}, rule);
    }

    // Scripts that have one name and one hash in the register: all of them run, or none does.
    bool Run(const std::string& name, const std::string& hash, std::span<const Script> scripts, RunRule rule)
    {
        if (!IsMissing(name, hash, rule)) return false;
        const Script* running = scripts.data();
        session_.Begin();
        try {
            ReadRegister(); // behind the write lock: somebody else may have been faster
            const bool missing = IsMissing(name, hash, rule);
            if (missing) {
                for (const Script& script : scripts) {
                    running = &script;
                    for (const std::string& batch : SplitBatches(script.text)) RunBatch(batch, rule);
                }
                Note(name, hash);
            }
            session_.Commit();
            return missing;
        } catch (const SqlError& error) {
            session_.Rollback();
            throw SqlError(error.Number(), running->name + ": " + error.Text()).InStatement(error.Statement());
        }
    }

private:
    void ReadRegister()
    {
        known_.clear();
        hasRegister_ = !session_.Execute("SELECT OBJECT_ID(@name)", {{"@name", register_, {}}}).sets[0].At(0, 0).IsNull();
        if (!hasRegister_) return;
        const Result read = session_.Execute("SELECT name, hash FROM " + register_);
        for (size_t row = 0; row < read.sets[0].RowCount(); ++row) known_[read.sets[0].At(row, 0).Text()] = read.sets[0].At(row, 1).Text();
    }

    bool IsMissing(const std::string& name, const std::string& hash, RunRule rule) const
    {
        const auto known = known_.find(name);
        if (known == known_.end()) return true;
        if (known->second == hash || rule == RunRule::Data) return false;
        if (rule == RunRule::Numbered) throw SqlError(kUserError, "Skript " + name + " se od své instalace změnil.");
        return true;
    }

    void Note(const std::string& name, const std::string& hash)
    {
        if (!hasRegister_)
            session_.Execute("CREATE TABLE " + register_
                + " (name VARCHAR(200) NOT NULL PRIMARY KEY, hash CHAR(16) NOT NULL, installed DATETIME NOT NULL)");
        hasRegister_ = true;
        const std::vector<NamedValue> values = {{"@name", name, {}}, {"@hash", hash, {}}};
        session_.Execute("DELETE FROM " + register_ + " WHERE name = @name", values);
        session_.Execute("INSERT INTO " + register_ + " (name, hash, installed) VALUES (@name, @hash, GETDATE())", values);
        known_[name] = hash;
    }

    // A routine replaces the one of the same name.
    void RunBatch(const std::string& text, RunRule rule)
    {
        if (rule == RunRule::Routine) {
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
    const std::string register_;
    bool hasRegister_ = false;
    std::map<std::string, std::string> known_; // hashes by name
};

}

std::vector<Script> ReadScripts(const std::string& folder, const std::string& part)
{
    std::vector<Script> scripts;
    const std::filesystem::path place = std::filesystem::path(folder) / part;
    if (!std::filesystem::is_directory(place)) return scripts;
    for (const auto& entry : std::filesystem::directory_iterator(place)) {
        if (entry.path().extension() != ".sql") continue;
        std::ifstream file(entry.path(), std::ios::binary);
        Script& script = scripts.emplace_back();
        script.name = part + '/' + entry.path().filename().string();
        script.text.assign(std::istreambuf_iterator<char>(file), {});
        if (!file) Fail(kFileError, {entry.path().string(), "nelze přečíst"});
    }
    std::sort(scripts.begin(), scripts.end(), [](const Script& a, const Script& b) { return a.name < b.name; });
    return scripts;
}

std::vector<std::string> Upgrade(Session& session, const SchemaScripts& scripts, const std::string& registerTable)
{
    std::vector<std::string> ran;
    Upgrading upgrading(session, registerTable);
    const auto runAll = [&](const std::vector<Script>& list, RunRule rule, const std::string& reliesOn = {}) {
        for (const Script& script : list) {
            if (upgrading.Run(script, rule, reliesOn)) ran.push_back(script.name);
        }
    };
    runAll(scripts.numbered, RunRule::Numbered);
    std::string tables; // a view has the columns that its tables had when it was made
    for (const Script& script : scripts.numbered) tables += script.name;
    runAll(scripts.routines, RunRule::Routine, tables);
    runAll(scripts.data, RunRule::Data);

    // Routines write what definitions say, so a changed routine may write something else.
    std::string hashes;
    for (const auto* list : {&scripts.routines, &scripts.definitions})
        for (const Script& script : *list) hashes += script.name + HashOf(script.text);
    constexpr const char* kDefinitions = "definitions";
    if (!scripts.definitions.empty() && upgrading.Run(kDefinitions, HashOf(hashes), scripts.definitions, RunRule::Definition))
        ran.emplace_back(kDefinitions);
    return ran;
}

} // namespace sql
