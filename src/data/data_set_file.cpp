// Data sets in XML files: the definitions, then every stored record, also those that a filter hides.
#include "data/data_set_private.h"
#include <QFile>
#include <QSaveFile>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>
#include <algorithm>

namespace {

// XML has no place for most control characters nor for half a surrogate pair.
bool FitsXml(const QString& text)
{
    return text.isValidUtf16() && std::none_of(text.begin(), text.end(), [](QChar c) {
        bool blank = c == QLatin1Char('\t') || c == QLatin1Char('\n') || c == QLatin1Char('\r');
        return (c.unicode() < 0x20 && !blank) || c.unicode() >= 0xFFFE;
    });
}

// The attribute's name tells the kind of value; without one it is null.
void WriteValue(QXmlStreamWriter& xml, const Variant& value)
{
    using Type = Variant::Type;
    auto write = [&](const char* kind, const QString& text) { xml.writeAttribute(QLatin1String(kind), text); };
    auto encoded = [](const QByteArray& bytes) { return QString::fromLatin1(bytes.toBase64()); };
    auto number = [](double number) { return QString::number(number, 'g', 17); };
    xml.writeStartElement(QStringLiteral("v"));
    switch (value.GetType()) {
    case Type::Integer: write("i", QString::number(value.ToInt())); break;
    case Type::Double: write("d", number(value.ToDouble())); break;
    case Type::Boolean: write("l", value.ToBool() ? QStringLiteral("1") : QStringLiteral("0")); break;
    case Type::DateTime: write("t", number(value.ToDateTime().days)); break;
    case Type::Bytes: write("b", encoded(value.ToBytes())); break;
    case Type::Text: {
        QString text = value.ToText();
        if (FitsXml(text))
            write("s", text);
        else
            write("u", encoded(QByteArray(reinterpret_cast<const char*>(text.utf16()), text.size() * 2)));
        break;
    }
    case Type::Null:
    case Type::Object: break;
    }
    xml.writeEndElement();
}

Variant ReadValue(QXmlStreamReader& xml)
{
    if (xml.attributes().isEmpty()) return {};
    const QXmlStreamAttribute attribute = xml.attributes().front();
    QString text = attribute.value().toString();
    bool ok = true;
    Variant value;
    switch (attribute.name().front().toLatin1()) {
    case 'i': value = text.toLongLong(&ok); break;
    case 'd': value = text.toDouble(&ok); break;
    case 'l': value = text == QLatin1String("1"); break;
    case 't': value = DateTime(text.toDouble(&ok)); break;
    case 's': value = text; break;
    case 'b': value = QByteArray::fromBase64(text.toLatin1()); break;
    case 'u': {
        QByteArray bytes = QByteArray::fromBase64(text.toLatin1());
        QString letters(bytes.size() / 2, Qt::Uninitialized);
        std::copy_n(bytes.constData(), letters.size() * 2, reinterpret_cast<char*>(letters.data()));
        value = letters;
        break;
    }
    default: ok = false;
    }
    if (!ok) xml.raiseError(QStringLiteral("neplatná hodnota „%1“").arg(text));
    return value;
}

FieldDef ReadField(const QXmlStreamAttributes& attributes)
{
    auto number = [&](const char* name) { return attributes.value(QLatin1String(name)).toInt(); };
    return {attributes.value(QLatin1String("name")).toString(), FieldType(number("type")), number("size"), number("required") != 0,
        number("scale")};
}

}

void DataSet::SaveToFile(const QString& file) const
{
    QSaveFile target(file);
    if (!target.open(QIODevice::WriteOnly)) throw Error(QStringLiteral("Soubor %1 nelze zapsat: %2").arg(file, target.errorString()));
    QXmlStreamWriter xml(&target);
    xml.writeStartDocument();
    xml.writeStartElement(QStringLiteral("dataset"));
    for (const FieldDef& def : fieldDefs_) {
        xml.writeStartElement(QStringLiteral("field"));
        xml.writeAttribute(QStringLiteral("name"), def.name);
        for (const auto& [name, value] :
            {std::pair("type", int(def.type)), {"size", def.size}, {"required", def.required}, {"scale", def.scale}})
            xml.writeAttribute(QLatin1String(name), QString::number(value));
        xml.writeEndElement();
    }
    for (int slot : d->records.all) {
        xml.writeStartElement(QStringLiteral("r"));
        for (const Variant& value : d->Stored(slot)) WriteValue(xml, value);
        xml.writeEndElement();
    }
    xml.writeEndDocument();
    if (xml.hasError() || !target.flush() || !target.commit())
        throw Error(QStringLiteral("Soubor %1 nelze zapsat: %2").arg(file, target.errorString()));
}

bool DataSet::LoadFromFile(const QString& file)
{
    QFile source(file);
    if (!source.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("Soubor %1 nelze přečíst: %2").arg(file, source.errorString()));
    QXmlStreamReader xml(&source);
    std::vector<FieldDef> defs;
    std::vector<Row> rows;
    if (xml.readNextStartElement() && xml.name() != QLatin1String("dataset")) xml.raiseError(QStringLiteral("nejsou to uložená data"));
    while (xml.readNextStartElement()) {
        if (xml.name() == QLatin1String("field")) {
            defs.push_back(ReadField(xml.attributes()));
            xml.skipCurrentElement();
            continue;
        }
        Row row;
        while (xml.readNextStartElement()) {
            row.push_back(ReadValue(xml));
            xml.skipCurrentElement();
        }
        if (row.size() != defs.size()) xml.raiseError(QStringLiteral("záznam má jiný počet hodnot než polí"));
        rows.push_back(std::move(row));
    }
    if (xml.hasError()) throw Error(QStringLiteral("Soubor %1 nelze přečíst: %2").arg(file, xml.errorString()));
    bool wasOpen = Active();
    if (!Close()) return false;
    std::vector<FieldDef> before = std::exchange(fieldDefs_, std::move(defs));
    d->prepared = &rows;
    bool opened = false;
    RunAll all;
    all.Run([&] { opened = Open(); });
    d->prepared = nullptr;
    if (!opened) {
        fieldDefs_ = std::move(before);
        if (wasOpen) all.Run([&] { Open(); });
    }
    all.Finish();
    return opened;
}
