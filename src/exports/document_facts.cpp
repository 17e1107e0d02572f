#include "exports/document_facts.h"
#include "base/code_pages.h"
#include "base/error.h"
#include "base/texts.h"
#include "base/xml_nodes.h"
#include <QDateTime>
#include <QRegularExpression>
#include <map>

namespace {

constexpr char kFacts[] =
#include "exports/document_facts.def"
    ;

// --- the facts -------------------------------------------------------------------------------------------------------------

struct ValueRule {
    QString kind = "text";
    std::vector<QRegularExpression> patterns = {};
    QString least = {}, most = {}; // numbers
    int shortest = 0, longest = -1; // texts
    int digits = -1, decimals = -1;
    QStringList words = {};
};

struct Part { // an element, an attribute ("@name"), a choice ("|") or a sequence ("&")
    QByteArray name;
    int least = 1, most = 1; // 0: any number
    QString space = {}; // the end of another namespace than that around it
    QByteArray shared = {}; // ":name" of what it holds
    ValueRule value = {};
    std::vector<Part> inside = {};

    bool IsGroup() const { return name == "|" || name == "&"; }
    bool IsAttribute() const { return name.startsWith('@'); }
};

using Patterns = std::map<QString, QRegularExpression>;

ValueRule ReadValue(const QString& text, const Patterns& patterns)
{
    static const QRegularExpression parts("^([^~=]*)(?:([~=])(.*))?$");
    const auto found = parts.match(text);
    ValueRule rule;
    if (found.captured(2) == "=") rule.words = found.captured(3).split('|');
    if (found.captured(2) == "~") rule.patterns.push_back(patterns.at('~' + found.captured(3)));
    for (const QString& word : found.captured(1).split(' ', Qt::SkipEmptyParts)) {
        const qsizetype dots = word.indexOf(".."), comma = word.indexOf(',');
        if (dots >= 0 && word[0] == '#') {
            rule.shortest = word.mid(1, dots - 1).toInt();
            if (dots + 2 < word.size()) rule.longest = word.mid(dots + 2).toInt();
        } else if (dots >= 0) {
            rule.least = word.left(dots), rule.most = word.mid(dots + 2);
        } else if (comma >= 0) {
            rule.digits = word.left(comma).toInt();
            if (comma + 1 < word.size()) rule.decimals = word.mid(comma + 1).toInt();
        } else if (const auto pattern = patterns.find(word.startsWith('&') ? word.mid(1) : word); pattern != patterns.end()) {
            rule.patterns.push_back(pattern->second);
        } else {
            rule.kind = word;
        }
    }
    return rule;
}

std::vector<Part> ReadFacts()
{
    static const QRegularExpression kLine(R"x(^( *)([^ ?{~]+)(\?|\{(\d+),(\d*)\})?(?: (?!in )(.*?))?(?: in (\S+))?$)x");
    std::vector<Part> documents;
    std::vector<std::vector<Part>*> levels{&documents};
    Patterns patterns;
    QString letters;
    const auto add = [&](const QString& name, QString pattern) {
        pattern.replace("{letters}", letters);
        patterns.try_emplace(name, QRegularExpression::anchoredPattern(pattern));
    };
    for (const QString& line : QString::fromUtf8(kFacts).split('\n', Qt::SkipEmptyParts)) {
        const qsizetype pattern = line.indexOf(" ~") + 1;
        if (pattern > 0) add(line.startsWith(' ') ? line.mid(pattern) : line.left(pattern - 1), line.mid(pattern + 1));
        if (line.startsWith("letters ")) letters = line.section(' ', 1);
        if (!line.startsWith(' ') && line.contains(' ')) continue;
        const auto found = kLine.match(line);
        const size_t level = size_t(found.capturedLength(1)) / 2;
        if (!found.hasMatch() || level >= levels.size()) throw Error("document_facts.def: " + line);
        const QString often = found.captured(3), holds = found.captured(6);
        Part part{.name = found.captured(2).toUtf8(), .space = found.captured(7)};
        if (often == "?") part.least = 0;
        if (often.startsWith('{')) part.least = found.captured(4).toInt(), part.most = found.captured(5).toInt();
        if (holds.startsWith(':'))
            part.shared = holds.toUtf8();
        else
            part.value = ReadValue(holds, patterns);
        levels.resize(level + 1);
        levels.back()->push_back(std::move(part));
        levels.push_back(&levels.back()->back().inside);
    }
    return documents;
}

// --- one value -------------------------------------------------------------------------------------------------------------

// The characters that the pattern takes nowhere. None: it asks for another form.
QString FindForbidden(const QString& text, const QRegularExpression& pattern)
{
    QString allowed, forbidden;
    for (const QChar c : text)
        if (pattern.match(c).hasMatch()) allowed += c;
    if (allowed.isEmpty()) return {};
    for (const QChar c : text) // a blank may stand between others
        if (!allowed.contains(c) && !forbidden.contains(c) && !pattern.match(allowed.left(1) + c + allowed[0]).hasMatch()) forbidden += c;
    return forbidden;
}

bool SuitsKind(const ValueRule& rule, const QString& text)
{
    static const QRegularExpression whole("^[+-]?\\d+$"), number("^[+-]?(\\d+\\.?\\d*|\\.\\d+)$"), zone("(Z|[+-]\\d\\d:\\d\\d)$");
    if (rule.kind == "truth") return QStringList{"true", "false", "1", "0"}.contains(text);
    if (rule.kind == "date")
        return text.size() >= 10 && QDate::fromString(text.left(10), Qt::ISODate).isValid()
            && (text.size() == 10 || zone.match(text.mid(10)).hasMatch());
    if (rule.kind == "time") return text.contains('T') && QDateTime::fromString(text, Qt::ISODate).isValid();
    if (rule.kind == "base64") {
        const QByteArray letters = text.simplified().remove(' ').toLatin1();
        return letters.size() % 4 == 0 && QByteArray::fromBase64Encoding(letters, QByteArray::AbortOnBase64DecodingErrors);
    }
    if (rule.kind != "whole" && rule.kind != "number") return true;
    if (!(rule.kind == "whole" ? whole : number).match(text).hasMatch()) return false;
    const double value = text.toDouble();
    if ((!rule.least.isEmpty() && value < rule.least.toDouble()) || (!rule.most.isEmpty() && value > rule.most.toDouble())) return false;
    const QString before = TrimLeftSet(text.section('.', 0, 0), "+-0"), behind = TrimRightSet(text.section('.', 1), "0");
    return (rule.digits < 0 || before.size() + behind.size() <= rule.digits) && (rule.decimals < 0 || behind.size() <= rule.decimals);
}

// Nothing: the value is right.
std::optional<DocumentFault> Judge(const ValueRule& rule, const QString& given)
{
    using enum DocumentFault::Kind;
    const QString text = rule.kind == "text" ? given : given.trimmed();
    const auto fault = [&](DocumentFault::Kind kind, const QString& detail = {}) {
        return DocumentFault{.kind = text.isEmpty() ? Missing : kind, .place = {}, .detail = detail};
    };
    for (const QRegularExpression& pattern : rule.patterns) {
        if (pattern.match(text).hasMatch()) continue;
        if (text.startsWith('-') && pattern.match(text.mid(1)).hasMatch()) return fault(Negative);
        const QString forbidden = FindForbidden(text, pattern);
        return forbidden.isEmpty() ? fault(Form) : fault(Characters, forbidden);
    }
    if (rule.longest >= 0 && text.size() > rule.longest) return fault(TooLong, QString::number(rule.longest));
    const bool isWord = rule.words.isEmpty() || rule.words.contains(text);
    return text.size() < rule.shortest || !isWord || !SuitsKind(rule, text) ? std::optional(fault(Form)) : std::nullopt;
}

// --- a document ------------------------------------------------------------------------------------------------------------

pugi::xml_node NextElement(pugi::xml_node node)
{
    while (node && node.type() != pugi::node_element) node = node.next_sibling();
    return node;
}

QString SpaceOf(const pugi::xml_node& element)
{
    const QByteArray name = element.name();
    const qsizetype colon = name.indexOf(':');
    const QByteArray declaration = colon < 0 ? QByteArray("xmlns") : "xmlns:" + name.left(colon);
    for (pugi::xml_node node = element; node; node = node.parent())
        if (const pugi::xml_attribute space = node.attribute(declaration.constData())) return QString::fromUtf8(space.value());
    return {};
}

class DocumentCheck {
public:
    explicit DocumentCheck(const Part& document)
        : document_(document)
    {
    }
    std::vector<DocumentFault> Run(const pugi::xml_node& root)
    {
        CheckElement(document_.inside.front(), root, SpaceOf(root));
        return std::move(faults_);
    }

private:
    const std::vector<Part>& Inside(const Part& part) const
    {
        return part.shared.isEmpty() ? part.inside : std::ranges::find(document_.inside, part.shared, &Part::name)->inside;
    }
    static bool CanBeEmpty(const Part& part)
    {
        if (part.least == 0) return true;
        if (part.name == "|") return std::ranges::any_of(part.inside, CanBeEmpty);
        return part.IsGroup() && std::ranges::all_of(part.inside, CanBeEmpty);
    }
    static bool Begins(const Part& part, const pugi::xml_node& node)
    {
        if (!part.IsGroup()) return part.name == LocalName(node.name());
        for (const Part& one : part.inside) {
            if (Begins(one, node)) return true;
            if (part.name == "&" && !CanBeEmpty(one)) return false;
        }
        return false;
    }

    void Add(DocumentFault fault, const pugi::xml_node& node, const QString& inside = {})
    {
        fault.place = QString::fromUtf8(node.path().c_str()) + inside;
        fault.record = record_;
        faults_.push_back(std::move(fault));
    }
    // What it has to hold at least: that is what somebody can fill in.
    void Miss(const Part& part, const pugi::xml_node& parent, const QString& above = {})
    {
        const QByteArray prefix = QByteArray(parent.name()).first(LocalName(parent.name()) - parent.name());
        const QString place = part.IsGroup() ? above : above + '/' + QString::fromUtf8(part.IsAttribute() ? part.name : prefix + part.name);
        const size_t before = faults_.size();
        for (const Part& one : Inside(part)) {
            if (!CanBeEmpty(one)) Miss(one, parent, place);
            if (part.name == "|") break;
        }
        if (faults_.size() == before) Add({DocumentFault::Kind::Missing, {}}, parent, place);
    }

    void CheckElement(const Part& part, const pugi::xml_node& node, const QString& around)
    {
        const QString space = part.space.isEmpty() ? around : SpaceOf(node);
        if (!space.endsWith(part.space) || SpaceOf(node) != space) return Add({DocumentFault::Kind::Misplaced, {}}, node);
        const std::vector<Part>& inside = Inside(part);
        for (const pugi::xml_attribute attribute : node.attributes()) {
            const QByteArray name = '@' + QByteArray(attribute.name());
            if (name.startsWith("@xmlns")) continue;
            const auto known = std::ranges::find(inside, name, &Part::name);
            std::optional<DocumentFault> fault = DocumentFault{DocumentFault::Kind::Misplaced, {}};
            if (known != inside.end()) fault = Judge(known->value, QString::fromUtf8(attribute.value()));
            if (fault) Add(*fault, node, '/' + QString::fromUtf8(name));
        }
        if (inside.empty()) {
            if (const auto fault = Judge(part.value, QString::fromUtf8(node.text().get()))) Add(*fault, node);
        }
        pugi::xml_node next = NextElement(node.first_child());
        for (auto one = inside.begin(); one != inside.end(); ++one) {
            if (one->IsAttribute()) {
                if (one->least > 0 && !node.attribute(one->name.constData() + 1)) Miss(*one, node);
                continue;
            }
            const bool isExpected =
                !next || CanBeEmpty(*one) || std::any_of(one, inside.end(), [&](const Part& part) { return Begins(part, next); });
            if (!isExpected) break; // what ought to stand there may stand behind it
            Take(*one, next, node, space);
        }
        if (next) Add({DocumentFault::Kind::Misplaced, {}}, next);
    }

    // As many of the next elements as the part describes
    void Take(const Part& part, pugi::xml_node& next, const pugi::xml_node& parent, const QString& space)
    {
        constexpr int kAboveRecords = 2; // elements: what is repeated further inside belongs to one of them
        const bool isRecord = part.most != 1 && !record_ && std::ranges::count(parent.path(), '/') <= kAboveRecords;
        int count = 0;
        for (; next && (part.most == 0 || count < part.most) && Begins(part, next); ++count) {
            if (isRecord) record_ = count + 1;
            if (!part.IsGroup()) {
                CheckElement(part, next, space);
                next = NextElement(next.next_sibling());
            } else {
                for (const Part& one : part.inside)
                    if (part.name == "&" || (next && Begins(one, next))) {
                        Take(one, next, parent, space);
                        if (part.name == "|") break;
                    }
            }
        }
        if (isRecord) record_ = 0;
        if (count < part.least && !CanBeEmpty(part)) Miss(part, parent);
    }

    const Part& document_;
    int record_ = 0;
    std::vector<DocumentFault> faults_;
};

}

QString DocumentFault::Tell(const QString& field) const
{
    switch (kind) {
    case Kind::Missing: return FillText("Není uveden povinný údaj '%s'", {field});
    case Kind::Negative: return FillText("Údaj '%s' nesmí být záporný", {field});
    case Kind::Characters: return FillText("Nepovolený znak '%s' v položce '%s'", {detail, field});
    case Kind::TooLong: return FillText("Údaj '%s' může mít nejvýše %s znaků", {field, detail});
    case Kind::Form: return FillText("Chybný tvar údaje '%s'", {field});
    default: return FillText("Údaj '%s' do podání nepatří", {field});
    }
}

std::optional<std::vector<DocumentFault>> CheckDocument(const QByteArray& document)
{
    static const std::vector<Part> known = ReadFacts();
    pugi::xml_document tree;
    constexpr unsigned kAsWritten = pugi::parse_default | pugi::parse_ws_pcdata_single;
    const QByteArray text = DecodeText(document).toUtf8();
    const pugi::xml_parse_result read = tree.load_buffer(text.constData(), size_t(text.size()), kAsWritten, pugi::encoding_utf8);
    if (!read) throw Error(QStringLiteral("Dokument nelze přečíst: %1").arg(QString::fromUtf8(read.description())));
    const pugi::xml_node root = tree.document_element();
    const QString space = SpaceOf(root);
    const auto facts = std::ranges::find_if(known, [&](const Part& one) { return space.endsWith('/' + QString::fromUtf8(one.name)); });
    if (facts == known.end()) return {};
    return DocumentCheck(*facts).Run(root);
}
