// What the authority would find wrong in a monthly report, before it leaves. Findings of forms are rows of infProtokol.
#pragma once
#include <QStringList>

struct ReportFindings {
    QStringList ofReport = {}; // that belong to no form
    int blocking = 0, passable = 0;
};

// Of the whole month, or of one form (jmhzId). Earlier findings are replaced; those that the authority told stay. Throws.
ReportFindings KontrolaMesZec(int period, int form = 0);
QStringList NactiKontrolyFormulare(int form);

// A form is correct while neither the checks nor the authority found anything. In the caller's transaction.
void MarkFormsByFindings(int period, int form = 0);
