#include "reports/manager/packed_template.h"
#include "base/error.h"
#include <QtEndian>
#include <cstring>
#include <memory>
#include <string>
extern "C" {
#include <liblhasa-1.0/lha_decoder.h>
}

namespace {

// Single bytes by adaptive Huffman codes, no matches: enough for files that are zipped already
class LzhWriter {
public:
    LzhWriter()
    {
        for (int i = 0; i < kCodes; ++i) {
            count_[i] = 1;
            child_[i] = i + kNodes;
            parent_[i + kNodes] = i;
        }
        for (int i = 0, node = kCodes; node <= kRoot; i += 2, ++node) Join(node, i);
        count_[kNodes] = 0xFFFF;
        parent_[kRoot] = 0;
    }

    void Put(uchar byte)
    {
        std::string path; // from the leaf to the root
        for (int node = parent_[byte + kNodes]; node != kRoot; node = parent_[node]) path += char(node & 1);
        for (auto bit = path.rbegin(); bit != path.rend(); ++bit) PutBit(*bit);
        Count(byte);
    }

    QByteArray Finish()
    {
        while (bits_ > 0) PutBit(0);
        return std::move(out_);
    }

private:
    static constexpr int kCodes = 314, kNodes = 2 * kCodes - 1, kRoot = kNodes - 1;

    void Join(int node, int firstChild)
    {
        count_[node] = count_[firstChild] + count_[firstChild + 1];
        child_[node] = firstChild;
        parent_[firstChild] = parent_[firstChild + 1] = node;
    }

    void PutBit(int bit)
    {
        byte_ = byte_ << 1 | bit;
        if (++bits_ < 8) return;
        out_ += char(byte_);
        byte_ = bits_ = 0;
    }

    // Halves all counts and builds the tree anew.
    void Rebuild()
    {
        int leaves = 0;
        for (int i = 0; i < kNodes; ++i)
            if (child_[i] >= kNodes) {
                count_[leaves] = (count_[i] + 1) / 2;
                child_[leaves++] = child_[i];
            }
        for (int i = 0, end = kCodes; end < kNodes; i += 2, ++end) {
            const unsigned count = count_[i] + count_[i + 1];
            int place = end;
            while (count < count_[place - 1]) --place;
            std::memmove(&count_[place + 1], &count_[place], size_t(end - place) * sizeof *count_);
            std::memmove(&child_[place + 1], &child_[place], size_t(end - place) * sizeof *child_);
            count_[place] = count;
            child_[place] = i;
        }
        for (int i = 0; i < kNodes; ++i) {
            parent_[child_[i]] = i;
            if (child_[i] < kNodes) parent_[child_[i] + 1] = i;
        }
    }

    void Count(uchar byte)
    {
        if (count_[kRoot] == 0x8000) Rebuild();
        for (int node = parent_[byte + kNodes];; node = parent_[node]) {
            const unsigned count = ++count_[node];
            int other = node;
            while (count > count_[other + 1]) ++other;
            if (other != node) { // nodes stay in the order of their counts
                std::swap(count_[node], count_[other]);
                std::swap(child_[node], child_[other]);
                for (const int moved : {node, other}) {
                    parent_[child_[moved]] = moved;
                    if (child_[moved] < kNodes) parent_[child_[moved] + 1] = moved;
                }
                node = other;
            }
            if (node == kRoot) break;
        }
    }

    unsigned count_[kNodes + 1];
    int parent_[kNodes + kCodes], child_[kNodes];
    QByteArray out_;
    int byte_ = 0, bits_ = 0;
};

struct Source {
    const QByteArray& data;
    qsizetype read;
};

size_t Read(void* buffer, size_t length, void* user)
{
    Source& source = *static_cast<Source*>(user);
    length = std::min(length, size_t(source.data.size() - source.read));
    std::memcpy(buffer, source.data.data() + source.read, length);
    source.read += qsizetype(length);
    return length;
}

}

QByteArray CompressStreamLzh(const QByteArray& file)
{
    LzhWriter writer;
    for (const char c : file) writer.Put(uchar(c));
    QByteArray length(4, 0);
    qToLittleEndian(quint32(file.size()), length.data());
    return length + writer.Finish();
}

QByteArray DecompressStreamLzh(const QByteArray& packed)
{
    constexpr qsizetype kBlock = 1 << 16; // a damaged length must not claim memory for a file that isn't there
    const qsizetype length = packed.size() < 4 ? -1 : qsizetype(qFromLittleEndian<quint32>(packed.data()));
    Source source{packed, 4};
    char method[] = "-lh1-";
    const std::unique_ptr<LHADecoder, decltype(&lha_decoder_free)> decoder(
        length < 0 ? nullptr : lha_decoder_new(lha_decoder_for_name(method), Read, &source, size_t(length)), lha_decoder_free);
    QByteArray file;
    for (size_t got = 1; decoder && file.size() < length && got > 0;) {
        const qsizetype at = file.size();
        file.resize(std::min(length, at + kBlock));
        got = lha_decoder_read(decoder.get(), reinterpret_cast<uint8_t*>(file.data() + at), size_t(file.size() - at));
        file.resize(at + qsizetype(got));
    }
    if (file.size() != length) throw Error(QStringLiteral("Uložená šablona je poškozená."));
    return file;
}
