#include "payroll/screens/chip_reader.h"
#include "controls/mask_edit.h"
#include "core/app.h"
#include "payroll/registers/texts.h"
#include "shell/guard.h"
#include <QRegularExpression>
#include <QSerialPort>

namespace {

constexpr int kReceived = 10, kStored = 12; // characters of a chip
constexpr int kSettings = 15, kPortSetting = 15101;
constexpr int kBufferSize = 8192;

// "COM1" is the first port everywhere; other names are the system's own.
QString SystemPortName(const QString& port)
{
#ifndef Q_OS_WIN
    static const QRegularExpression numbered(QStringLiteral("^COM(\\d+)$"));
    if (const auto match = numbered.match(port); match.hasMatch()) return QStringLiteral("ttyS%1").arg(match.captured(1).toInt() - 1);
#endif
    return port;
}

}

QString ChipText::Add(const QByteArray& block)
{
    text_ += FilterPrintable(QString::fromLatin1(block));
    return text_.size() == kReceived ? PadLeft(text_, kStored, '0') : QString();
}

ChipReader::ChipReader(std::function<bool(const QString& chip)> store)
    : store_(std::move(store))
    , port_(std::make_unique<QSerialPort>())
{
    storedPort_ = GetApp().GetParam(kSettings, kPortSetting).ToText();
    if (storedPort_.isEmpty()) storedPort_ = QStringLiteral("COM1");
    port_->setReadBufferSize(kBufferSize);
    QObject::connect(port_.get(), &QSerialPort::readyRead, port_.get(), [this] {
        const QString chip = received_.Add(port_->readAll());
        if (!chip.isEmpty()) Edit("edCisloCipu").SetEditValue(chip);
    });
}

ChipReader::~ChipReader()
{
    Guarded([this] {
        if (panel_ && Port() != storedPort_) GetApp().SetParam(kSettings, kPortSetting, Port());
    });
}

CustomEdit& ChipReader::Edit(const char* name) const { return RequireControl<CustomEdit>(*panel_, QStringLiteral("grpComPort") + name); }

Node ChipReader::Panel()
{
    QStringList ports{"COM1", "COM2", "COM3"};
    if (!ports.contains(storedPort_)) ports.append(storedPort_);
    const Node led = ::Edit("TfwLabelProperties", "ComLed", "Čtečka").Free();
    const Node chip = ::Edit("TfwButtonEditProperties", "edCisloCipu", "Číslo čipu").Free().With([this](QWidget& control) {
        EditProperties& box = dynamic_cast<CustomEdit&>(control).OwnProperties();
        box.Buttons = {EditButton(EditButton::Kind::Text, "X")};
        box.OnButtonClick = [this](CustomEdit&, int) { Clear(); };
        dynamic_cast<CustomEdit&>(control).Input()->setEnabled(false); // only the reader writes here
    });
    const auto store = [this] {
        const QString number = Edit("edCisloCipu").EditValue().ToText();
        if (!number.isEmpty() && store_(number)) Clear();
    };
    return Group("grpComPort", "Načtení čipové karty",
        {led, Choice("cboComPort", "Port", ports).Free(), Button("btnComLed", "Aktivovat čtečku", [this] { Guarded([this] { Open(); }); }),
            chip, Button("btnZapisCip", "Zapsat číslo čipu", [store] { Guarded(store); })})
        .With([this](QWidget& panel) {
            panel_ = &panel;
            Edit("cboComPort").SetEditValue(storedPort_);
            ShowState();
        });
}

void ChipReader::Open()
{
    const QString name = SystemPortName(Port());
    if (port_->isOpen() && port_->portName() != name) port_->close();
    if (!port_->isOpen()) {
        port_->setPortName(name);
        const bool open = port_->open(QIODevice::ReadWrite);
        const QString problem = port_->errorString();
        ShowState();
        if (!open) throw Error(QStringLiteral("%1: %2").arg(Port(), problem));
        port_->setBaudRate(QSerialPort::Baud9600); // the rest is as usual: 8 data bits, no parity, one stop bit, no flow control
        port_->setDataTerminalReady(false);
        port_->setRequestToSend(false);
    }
    ShowState();
}

void ChipReader::Clear()
{
    received_.Clear();
    Edit("edCisloCipu").Clear();
}

void ChipReader::ShowState()
{
    if (!panel_) return;
    const bool open = port_->isOpen();
    CustomEdit& led = Edit("ComLed");
    led.SetEditValue(open ? "● připojena" : "● nepřipojena");
    led.Style().Own.TextColor = open ? QColor(0, 140, 0) : QColor(190, 0, 0);
    led.UpdateAccessStyle();
    panel_->findChild<QWidget*>("grpComPortbtnComLed")
        ->setToolTip(open ? QStringLiteral("Čtečka čipů připojena. Přiložte čip k načtení.")
                          : QStringLiteral("Čtečka čipů nepřipojena. Připojte a zkuste znovu."));
}
