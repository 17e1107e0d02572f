// A card reader at a serial port, and the group of a form in which its user reads a chip and stores its number.
#pragma once
#include "controls/form_builder.h"
#include <QPointer>

class QSerialPort;

// What came from the reader since it was cleared. Ten printable characters are one chip.
class ChipText {
public:
    QString Add(const QByteArray& block); // the chip's number, of twelve characters; empty while there is none
    void Clear() { text_.clear(); }

private:
    QString text_;
};

class ChipReader {
public:
    explicit ChipReader(std::function<bool(const QString& chip)> store); // false: the number stays in its box
    ~ChipReader(); // another port than before is remembered
    Node Panel();
    void ShowState(); // whether the port is open

private:
    CustomEdit& Edit(const char* name) const;
    QString Port() const { return Edit("cboComPort").EditValue().ToText(); }
    void Open();
    void Clear();
    std::function<bool(const QString&)> store_;
    std::unique_ptr<QSerialPort> port_;
    ChipText received_;
    QString storedPort_;
    QPointer<QWidget> panel_;
};
