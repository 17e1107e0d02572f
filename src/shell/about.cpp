/*
 * Builds the dialog with the logo beside a list of versions, user, server and database, whose
 * texts can be selected for copying.
 */
#include "shell/about.h"
#include "base/coding.h"
#include "core/app.h"
#include "core/db.h"
#include "shell/image_list.h"
#include <QFormLayout>
#include <QLabel>

// The higher byte comes first: bytes 1 and 44 give 1 * 256 + 44 = 300. Without uchar, bytes from
// 128 up could count as negative.
QString UpdateNumber(const QString& stored)
{
    const QByteArray bytes = Base64Decode(stored.toLatin1());
    return bytes.size() == 2 ? QString::number(uchar(bytes[0]) * 256 + uchar(bytes[1])) : QString();
}

TfrmAbout::TfrmAbout(QWidget* parent)
    : ShellDialog(InLanguage("O programu", "About"), parent)
{
    setObjectName("frmAbout");
    constexpr int kLogoSide = 64;
    auto* sides = new QHBoxLayout;
    // The gaps follow the height of the font, so they grow with it.
    const int room = fontMetrics().height();
    sides->setSpacing(room * 2);
    auto* logo = new QLabel(this);
    logo->setPixmap(GetPicture("korvat").pixmap(QSize(kLogoSide, kLogoSide), devicePixelRatio()));
    sides->addWidget(logo, 0, Qt::AlignTop);
    auto* lines = new QFormLayout;
    lines->setVerticalSpacing(room / 2);
    lines->setHorizontalSpacing(room * 3 / 2);
    auto* title = new QLabel(QStringLiteral("<b>KORVAT</b>"), this);
    QFont large = title->font();
    large.setPointSizeF(large.pointSizeF() * 1.5);
    title->setFont(large);
    lines->addRow(title);
    lines->addRow(new QLabel(InLanguage("Mzdy a personalistika", "Payroll and personnel"), this));

    const IfwApp& app = GetApp();
    const auto add = [&](const char* czech, const char* english, const QString& value) {
        // A row without a value is left out, as happens when the update number can't be read.
        if (value.isEmpty()) return;
        auto* text = new QLabel(value, this);
        // Names come from outside the program; as plain text, signs such as "<" appear as they
        // are.
        text->setTextFormat(Qt::PlainText);
        text->setTextInteractionFlags(Qt::TextSelectableByMouse);
        lines->addRow(InLanguage(czech, english), text);
    };
    add("Verze", "Version", app.GetVersion("UAPP") + '.' + app.GetVersion("MZDL"));
    add("Uživatel", "User", app.GetUserName() + " (" + app.GetUserLogin() + ')');
    add("Aktualizace", "Update", UpdateNumber(app.GetVersion("DBUN")));
    add("Server", "Server", GetDB().GetServerName());
    add("Databáze", "Database", GetDB().GetDatabaseName());
    sides->addLayout(lines, 1);
    Rows()->addLayout(sides);
    AddButton("btnOK", "OK", [this] { accept(); });
}
