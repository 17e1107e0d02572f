#include "payroll/screens/owned_list.h"
#include "controls/label_edit.h"
#include "core/db.h"
#include "forms/form_container.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/subjects.h"
#include "payroll/registers/visible_people.h"
#include <QBoxLayout>

bool TfrmOwnedList::TakeOwner(const TfwParams& params, const QString& sql, const char* where)
{
    if (Container()) return true;
    owner_ = params.GetValue("WhereValue").IsNull() ? Variant(-1) : params.GetValue("WhereValue");
    const SqlResult found = GetDB().Run(sql, {{"id", owner_}});
    const ResultSet& owner = found.sets.at(0);
    if (owner.Rows() == 0) {
        FwMessageDlg(QStringLiteral("Nenalezeno v %1 (%2)").arg(where, owner_.ToText()), DialogType::Warning);
        return false;
    }
    ShowOwner(owner.At(0, 0).ToText(), owner.At(0, 1).ToText());
    return true;
}

bool TfrmOwnedList::TakePerson(const TfwParams& params)
{
    return TakeOwner(params, "SELECT kdoOsCis, kdoInternalName FROM kdOsoba WHERE kdoId=@id" + VisiblePersonsCondition(), "osobách");
}

bool TfrmOwnedList::TakeSubject(const TfwParams& params)
{
    return TakeOwner(params, "SELECT subPojKod, subNazev FROM cisSubject WHERE subId=@id" + VisibleSubjectsCondition(), "subjektech");
}

void TfrmOwnedList::ShowOwner(const QString& number, const QString& name)
{
    auto* const panel = new TfwLabel(&Client());
    panel->setObjectName("pnlName");
    panel->SetCaption(QStringLiteral("     %1 %2").arg(number, name));
    static_cast<QBoxLayout*>(Client().layout())->insertWidget(0, panel);
}

void TfrmOwnedList::RefreshFromMaster()
{
    TfrmEditList::RefreshFromMaster();
    View().MissingChoice = IsPersonHidden() ? QStringLiteral("Zaměstnanec teď pracuje v jiném středisku.") : QString();
}

bool TfrmOwnedList::IsPersonHidden() const
{
    if (!Container() || IsOfEmployment() || ShdGlob().SeesEverybody() || Container()->MasterFieldExists("kdoId")) return false;
    const Variant person = MasterValue("kda_kdoId");
    return !person.IsNull() && !IsVisiblePerson(person);
}

Variant TfrmOwnedList::GetPersonKey() const
{
    if (!Container()) return owner_;
    if (IsPersonHidden()) return {};
    return MasterValue(Container()->MasterFieldExists("kdoId") ? "kdoId" : "kda_kdoId");
}

Variant TfrmOwnedList::GetSubjectKey() const { return Container() ? MasterValue("subId") : owner_; }
