// A dot-matrix printer that speaks Epson ESC/P: it is sent text in code page 852 past all print queues. Or a file of the same.
#pragma once
#include <QFileDevice>
#include <QString>
#include <memory>

class TMatrixPrinter {
public:
    void Open(const QString& name); // "LPT1" to "LPT3", or a file; throws Error, as all that writes does
    void Close(bool formFeed); // a file that is never closed isn't written at all

    void ResetPosition(); // a new page image begins; nothing is sent
    void NewLines(int count);
    // Blanks up to the column, then the text. Rows are only reached by NewLines, and nothing is printed over what stands there.
    void PrintAt(int row, int column, const QString& text);

    void ResetPrinter() { Send("\x1B@"); }
    void SetPica() { Send("\x1BP"); } // 10 characters per inch
    void CondensedOn() { Send("\x0F"); }
    void CondensedOff() { Send("\x12"); }
    void BoldOn() { Send("\x1B\x45"); }
    void DoubleStrikeOn() { Send("\x1BG"); }

private:
    void Send(const QByteArray& bytes);
    std::unique_ptr<QFileDevice> output_;
    int row_ = 0, column_ = 0;
};
