// What stops an operation: an error that the user is told, or a silent abort that nobody is.
#pragma once
#include <QString>
#include <stdexcept>

class Error : public std::runtime_error {
public:
    explicit Error(const QString& text)
        : std::runtime_error(text.toStdString())
        , text_(text)
    {
    }
    const QString& Text() const { return text_; }

private:
    QString text_;
};

// The user was told already, or asked to stop. Never shown; not an Error, so that no handler of errors shows it.
struct SilentAbort { };
