/*
 * Unpacks an office file into a list of named parts in memory, lets callers read, replace, add and
 * remove them, and packs the list into a new zip. The constructor reads everything at once and
 * Save writes everything, so the calls in between don't touch the zip library. Both reach it
 * through the same callbacks, which work on a MemoryFile. Relations joins the parts with the XML
 * functions: it parses the part that explains another one's references and resolves their targets
 * to part names.
 */
#include "reports/templates/package.h"
#include "base/error.h"
#include <QDir>
#include <algorithm>
#include <cstring>
#include <memory>
#include <minizip/unzip.h>
#include <minizip/zip.h>

namespace {

// Unpacked: a small file could fill the memory otherwise. Reading a part takes several times its size.
constexpr qint64 kLargestFile = 1LL << 30, kLargestPart = 128LL << 20;

[[noreturn]] void ThrowDamaged() { throw Error(QStringLiteral("Šablona není sešit ani dokument (.xlsx, .docx), nebo je poškozená.")); }

// The zip library reads and writes files; this one lies in memory.
struct MemoryFile {
    QByteArray bytes;
    // Stays between 0 and the size of bytes: reads and writes leave it at the end at most, and
    // SeekMemory refuses anything outside.
    qint64 place = 0;
};

MemoryFile& FileOf(void* stream) { return *static_cast<MemoryFile*>(stream); }

uLong ReadMemory(void*, void* stream, void* buffer, uLong length)
{
    MemoryFile& file = FileOf(stream);
    // Only what is left is copied: with 10 bytes, place 8 and a length of 4, it reads 2. At the
    // end it returns 0.
    length = uLong(std::clamp<qint64>(file.bytes.size() - file.place, 0, qint64(length)));
    std::memcpy(buffer, file.bytes.constData() + file.place, length);
    file.place += qint64(length);
    return length;
}

uLong WriteMemory(void*, void* stream, const void* buffer, uLong length)
{
    MemoryFile& file = FileOf(stream);
    const qint64 end = file.place + qint64(length);
    // The library goes back to fill in an entry's checksum and sizes after its content, so bytes
    // before the end are overwritten. The file grows only when needed: 100 bytes, place 90 and
    // length 20 give 110.
    if (end > file.bytes.size()) file.bytes.resize(end);
    std::memcpy(file.bytes.data() + file.place, buffer, length);
    file.place = end;
    return length;
}

long SeekMemory(void*, void* stream, ZPOS64_T offset, int origin)
{
    MemoryFile& file = FileOf(stream);
    const qint64 from = origin == ZLIB_FILEFUNC_SEEK_SET ? 0 : origin == ZLIB_FILEFUNC_SEEK_CUR ? file.place : file.bytes.size();
    const qint64 place = from + qint64(offset);
    if (place < 0 || place > file.bytes.size()) return -1;
    file.place = place;
    return 0;
}

// The result points to the file, which must outlive the open zip. Opening ignores the name and
// returns that pointer, which the other callbacks then get as their stream.
zlib_filefunc64_def FunctionsFor(MemoryFile& file)
{
    zlib_filefunc64_def functions{};
    functions.zopen64_file = [](void* opaque, const void*, int) { return opaque; };
    functions.zread_file = ReadMemory;
    functions.zwrite_file = WriteMemory;
    functions.ztell64_file = [](void*, void* stream) { return ZPOS64_T(FileOf(stream).place); };
    functions.zseek64_file = SeekMemory;
    functions.zclose_file = [](void*, void*) { return 0; };
    functions.zerror_file = [](void*, void*) { return 0; };
    functions.opaque = &file;
    return functions;
}

void RemovePrefix(pugi::xml_node node, const std::string& prefix)
{
    // The new name is copied first because it lies inside the old one, which set_name may
    // overwrite.
    if (std::strncmp(node.name(), prefix.c_str(), prefix.size()) == 0) node.set_name(std::string(node.name() + prefix.size()).c_str());
    for (const pugi::xml_node& child : node) RemovePrefix(child, prefix);
}

// Whoever reads a document goes down it call by call.
struct DepthCheck final : pugi::xml_tree_walker {
    // The root element has depth 0, so 1000 levels pass. The next one returns false, which ends
    // the walk and makes traverse fail.
    bool for_each(pugi::xml_node&) override { return depth() < 1000; }
};

pugi::xml_document Parse(const QByteArray& part, unsigned options)
{
    pugi::xml_document document;
    DepthCheck check;
    // An empty part has no root element and throws too, so callers can count on a root.
    if (!document.load_buffer(part.constData(), size_t(part.size()), options) || !document.traverse(check)) ThrowDamaged();
    return document;
}

struct XmlBytes final : pugi::xml_writer {
    QByteArray bytes;
    void write(const void* data, size_t size) override { bytes.append(static_cast<const char*>(data), qsizetype(size)); }
};

}

pugi::xml_document ReadWholeXml(const QByteArray& part) { return Parse(part, pugi::parse_full | pugi::parse_ws_pcdata); }

pugi::xml_document ReadXml(const QByteArray& part)
{
    // Blanks between elements are dropped, but a text of blanks alone stays when it is its
    // element's only child.
    pugi::xml_document document = Parse(part, pugi::parse_default | pugi::parse_ws_pcdata_single);
    pugi::xml_node root = document.document_element();
    if (const char* const colon = std::strchr(root.name(), ':')) {
        const std::string prefix(root.name(), size_t(colon - root.name()));
        RemovePrefix(root, prefix + ':');
        // For a root "x:workbook" the namespace of xmlns:x becomes the default one; without it the
        // renamed elements would belong to none. xmlns:x stays for attributes with that prefix.
        if (pugi::xml_attribute space = root.attribute(("xmlns:" + prefix).c_str())) root.append_attribute("xmlns") = space.value();
    }
    return document;
}

QByteArray PrintXml(const pugi::xml_document& document)
{
    XmlBytes out;
    // Adds an XML declaration when the tree has none, as after ReadXml, which doesn't keep it.
    document.save(out, "", pugi::format_raw);
    return out.bytes;
}

QByteArray PrintXml(const pugi::xml_node& node)
{
    XmlBytes out;
    node.print(out, "", pugi::format_raw | pugi::format_no_declaration);
    return out.bytes;
}

// "xl/worksheets/sheet1.xml" gives "xl/worksheets/_rels/sheet1.xml.rels".
QString RelationsOf(const QString& part) { return part.section('/', 0, -2) + "/_rels/" + part.section('/', -1) + ".rels"; }

QString PartOf(const QString& owner, const QString& target)
{
    // A leading slash counts from the top of the package, other targets from the owner's folder:
    // "../tables/table1.xml" in "xl/worksheets/sheet1.xml" is "xl/tables/table1.xml".
    return target.startsWith('/') ? target.mid(1) : QDir::cleanPath(owner.section('/', 0, -2) + '/' + target);
}

OfficePackage::OfficePackage(const QByteArray& file)
{
    MemoryFile memory{file};
    zlib_filefunc64_def functions = FunctionsFor(memory);
    // Declared after memory and functions, so it is closed before they go, also when an error is
    // thrown.
    const std::unique_ptr<void, decltype(&unzClose)> zip(unzOpen2_64("", &functions), unzClose);
    if (!zip) ThrowDamaged();
    qint64 total = 0;
    for (int found = unzGoToFirstFile(zip.get()); found != UNZ_END_OF_LIST_OF_FILE; found = unzGoToNextFile(zip.get())) {
        char name[1024];
        unz_file_info64 info;
        // A name that fills the buffer would come without its closing zero, so it is refused.
        if (found != UNZ_OK || unzGetCurrentFileInfo64(zip.get(), &info, name, sizeof name, nullptr, 0, nullptr, 0) != UNZ_OK
            || info.size_filename >= sizeof name)
            ThrowDamaged();
        // Checked before the memory is taken. After 1000 MiB of parts only 24 MiB are left, so a
        // part of 30 MiB is refused although it is below kLargestPart.
        if (info.uncompressed_size > ZPOS64_T(std::min(kLargestPart, kLargestFile - total)))
            throw Error(QStringLiteral("Soubor má příliš velký obsah (%1).").arg(QString::fromUtf8(name)));
        if (unzOpenCurrentFile(zip.get()) != UNZ_OK) ThrowDamaged();
        QByteArray content(qsizetype(info.uncompressed_size), Qt::Uninitialized);
        const int length = unzReadCurrentFile(zip.get(), content.data(), unsigned(content.size()));
        // Closing an entry that was read to its end also compares its checksum.
        if (unzCloseCurrentFile(zip.get()) != UNZ_OK || length != content.size()) ThrowDamaged();
        total += content.size();
        if (name[0] && name[std::strlen(name) - 1] != '/') parts_.push_back({QString::fromUtf8(name), content}); // else a folder
    }
    if (!Has("[Content_Types].xml")) ThrowDamaged();
}

QStringList OfficePackage::Names() const
{
    QStringList names;
    for (const Part& part : parts_) names.append(part.name);
    return names;
}

const OfficePackage::Part* OfficePackage::Find(const QString& name) const
{
    // The pointer is good only until parts_ changes.
    const auto found =
        std::find_if(parts_.begin(), parts_.end(), [&](const Part& part) { return part.name.compare(name, Qt::CaseInsensitive) == 0; });
    return found == parts_.end() ? nullptr : &*found;
}

QByteArray OfficePackage::Read(const QString& name) const
{
    const Part* const part = Find(name);
    return part ? part->content : QByteArray();
}

std::vector<PartRelation> OfficePackage::Relations(const QString& part) const
{
    std::vector<PartRelation> relations;
    const QByteArray bytes = Read(RelationsOf(part));
    // A part without references has no such part beside it, and ReadXml would throw for empty
    // bytes.
    if (bytes.isEmpty()) return relations;
    const pugi::xml_document document = ReadXml(bytes);
    const auto get = [](const pugi::xml_node& node, const char* name) { return QString::fromUtf8(node.attribute(name).value()); };
    for (const pugi::xml_node& relation : document.document_element())
        if (get(relation, "TargetMode") != "External")
            relations.push_back({get(relation, "Id"), get(relation, "Type").section('/', -1), PartOf(part, get(relation, "Target"))});
    return relations;
}

void OfficePackage::Write(const QString& name, const QByteArray& content)
{
    // A part that is replaced keeps its position and the spelling of its name.
    if (const Part* const part = Find(name))
        parts_[size_t(part - parts_.data())].content = content;
    else
        parts_.push_back({name, content});
}

void OfficePackage::Remove(const QString& name)
{
    std::erase_if(parts_, [&](const Part& part) { return part.name.compare(name, Qt::CaseInsensitive) == 0; });
}

QByteArray OfficePackage::Save() const
{
    MemoryFile memory;
    zlib_filefunc64_def functions = FunctionsFor(memory);
    const zipFile zip = zipOpen2_64("", APPEND_STATUS_CREATE, nullptr, &functions);
    bool isWhole = zip;
    for (const Part& part : parts_) {
        // Bit 11 of a zip entry's flags marks its name as UTF-8.
        constexpr uLong kNamesAreUtf8 = 1 << 11;
        zip_fileinfo info{};
        info.tmz_date = {0, 0, 0, 1, 0, 1980}; // the same content gives the same file
        // After the first failure the remaining steps are skipped, but the loop runs on to
        // zipClose, which frees the handle.
        isWhole = isWhole
            && zipOpenNewFileInZip4_64(zip, part.name.toUtf8().constData(), &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                   Z_BEST_SPEED, 0, -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, nullptr, 0, 0, kNamesAreUtf8, 0)
                == ZIP_OK
            && zipWriteInFileInZip(zip, part.content.constData(), unsigned(part.content.size())) == ZIP_OK
            && zipCloseFileInZip(zip) == ZIP_OK;
    }
    // zipClose writes the directory of entries, so memory.bytes is complete only after it.
    if (!zip || zipClose(zip, nullptr) != ZIP_OK || !isWhole) throw Error(QStringLiteral("Soubor nelze sestavit."));
    return memory.bytes;
}
