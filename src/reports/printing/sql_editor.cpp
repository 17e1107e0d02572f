#include "reports/printing/sql_editor.h"
#include "base/formats.h"
#include "controls/button.h"
#include "core/db.h"
#include "core/ds.h"
#include "shell/guard.h"
#include <QApplication>
#include <QBoxLayout>
#include <QClipboard>
#include <QLabel>

TfrmSQLEditor::TfrmSQLEditor(const QString& repID, Fill fill)
    : TfwModalForm("frmSQLEditor")
    , fill_(std::move(fill))
    , sets_(GetDB().CreateDS("SELECT D.dstID,D.dstName,S.sqcDefParams,S.sqcCommand FROM _DataSets D INNER JOIN _Reports2DataSets L ON"
                             " D.dstID=L.rep2dst_dstID INNER JOIN _SqlCommands S ON D.dst_sqcID=S.sqcID WHERE D.dstValid<>0 AND"
                             " L.rep2dstValid=1 AND D.dstType=2 AND L.rep2dst_repID="
          + GetDB().FormatString(repID) + " ORDER BY D.dstName"))
{
    setWindowTitle(InLanguage("Dotazy sestavy", "SQL Editor"));
    resize(fontMetrics().height() * 45, fontMetrics().height() * 32);
    auto* const rows = new QVBoxLayout(this);
    auto* const choice = new QHBoxLayout;
    auto* const label = new QLabel(InLanguage("Datové množiny", "Datasets"), this);
    label->setObjectName("lblDatasets");
    edDatasets = new TfwLookupComboBox(this);
    edDatasets->setObjectName("edDatasets");
    TfwLookupComboBoxProperties& list = edDatasets->GetProperties();
    list.ListSource = &srcDatasets;
    list.KeyFieldNames = "dstID";
    list.ListFieldNames = "dstName";
    list.ImmediatePost = true;
    list.OnEditValueChanged = [this](CustomEdit&) { ShowChosen(); };
    choice->addWidget(label);
    choice->addWidget(edDatasets, 1);
    rows->addLayout(choice);
    edSQL = new TfwMemo(this);
    edSQL->setObjectName("edSQL");
    edSQL->GetProperties().WordWrap = false;
    edSQL->GetProperties().WantTabs = true;
    rows->addWidget(edSQL, 1);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    btnCopy = AddButton(*buttons, *this, "btnCopy",
        InLanguage("&Doplnit hodnoty a zkopírovat do schránky", "&Fill params and copy to clipboard"), [this] { Copy(); });
    btnCopy->setDefault(true);
    AddButton(*buttons, *this, "btnClose", InLanguage("&Zavřít", "&Close"), [this] { reject(); });
    rows->addLayout(buttons);

    sets_->Open();
    srcDatasets.SetDataSet(sets_.get());
    if (!sets_->IsEmpty()) edDatasets->SetEditValue(sets_->Value("dstID"));
    ShowChosen();
}

TfrmSQLEditor::~TfrmSQLEditor() { srcDatasets.SetDataSet(nullptr); }

void TfrmSQLEditor::ShowChosen()
{
    const bool isChosen = !edDatasets->EditValue().IsNull() && sets_->Locate("dstID", {edDatasets->EditValue()});
    edSQL->setEnabled(isChosen);
    btnCopy->setEnabled(isChosen);
    edSQL->SetEditValue(isChosen ? sets_->Value("sqcCommand") : Variant());
}

// What was changed in the text counts for the copy only.
void TfrmSQLEditor::Copy()
{
    const StoredQuery query{sets_->Value("dstName").ToText(), edSQL->Text(), sets_->Value("sqcDefParams").ToText()};
    QApplication::clipboard()->setText(fill_(query));
}
