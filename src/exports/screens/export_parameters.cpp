#include "exports/screens/export_parameters.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/control_data.h"
#include "controls/look.h"
#include "exports/screens/parameter_pages.h"
#include "exports/screens/parts.h"
#include "forms/modal_form.h"
#include <QDir>
#include <QStandardPaths>

namespace {

constexpr char kFormat[] = "cboFormat", kSubject[] = "edObsah", kFile[] = "btnFileName";
constexpr int kWidth = 640;

class TfrmExportParams final : public TfwModalForm {
public:
    explicit TfrmExportParams(const ExportRequest& request)
        : TfwModalForm("frmExportParams")
        , request_(request)
        , formats_(ReadExportFormats(request.group, request.subgroup))
    {
        setWindowTitle(QStringLiteral("Parametry pro export textového souboru"));
        auto* const rows = new QVBoxLayout(this);
        rows->setSizeConstraint(QLayout::SetFixedSize);
        FormBuilder builder([](const QString&) { return nullptr; });
        std::vector<Node> what{FormatNode()};
        if (!request.subject.isEmpty()) what.push_back(Text(kSubject, "Obsah").Free().ReadOnly().Wide());
        QWidget* const format = builder.Build(Group("", QStringLiteral("Formát exportu"), std::move(what)), this);
        if (!request.subject.isEmpty()) Editor(kSubject).SetEditValue(request.subject);
        format->setMinimumWidth(ForLetters(kWidth));
        rows->addWidget(format);
        rows->addLayout(pageRow_ = new QVBoxLayout);
        rows->addWidget(target_ = builder.Build(Group("", QStringLiteral("Cíl"), {FileNode()}), this));
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        export_ = AddButton(*buttons, *this, "btnExport", "&Export", [this] { ConfirmExport(); });
        export_->setDefault(true);
        AddButton(*buttons, *this, "btnStorno", "&Storno", [this] { reject(); });
        rows->addLayout(buttons);

        Editor(kFormat).setEnabled(formats_.size() > 1);
        const auto last = FindLastBatch(Question());
        const int id = formats_.size() == 1 ? formats_[0].id : last ? last->format.id : 0;
        Editor(kFormat).SetEditValue(FindFormat(id) ? Variant(id) : Variant());
        SelectExportFormat();
        if (QWidget* const first = page_ ? page_->FirstEditor() : nullptr)
            first->setFocus();
        else
            FocusFirstEditor(panel_ ? *panel_ : format_ ? *target_ : *format);
    }
    ~TfrmExportParams() override { delete panel_; } // its editors show the page's data
    const ExportChoice& Result() const { return choice_; }

private:
    CustomEdit& Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }
    QString File() const { return Editor(kFile).Text().trimmed(); }
    BatchQuestion Question(int formatId = 0) const
    {
        return {.group = request_.group,
            .subgroup = request_.subgroup,
            .central = request_.central,
            .formatId = formatId,
            .fkId = request_.fkId};
    }
    const ExportFormat* FindFormat(int id) const
    {
        const auto found = std::ranges::find(formats_, id, &ExportFormat::id);
        return found == formats_.end() ? nullptr : &*found;
    }
    Node FormatNode()
    {
        return Edit("TfwImageComboBoxProperties", kFormat, QStringLiteral("Formát")).Free().Wide().With([this](QWidget& control) {
            std::vector<ImageComboItem> items;
            for (const ExportFormat& format : formats_) items.push_back({format.id, format.description});
            auto& settings = dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties();
            settings.Items = std::move(items);
            settings.ImmediatePost = true;
            settings.OnEditValueChanged = [this](CustomEdit&) {
                if (export_) SelectExportFormat();
            };
        });
    }
    Node FileNode()
    {
        return Edit("TfwButtonEditProperties", kFile, QStringLiteral("Exportovat do:")).Free().Wide().With([this](QWidget& control) {
            dynamic_cast<CustomEdit&>(control).OwnProperties().OnButtonClick = [this](CustomEdit&, int) { AskForFile(); };
        });
    }

    void SelectExportFormat()
    {
        const ExportFormat* const chosen = FindFormat(int(Editor(kFormat).EditValue().ToInt()));
        if (chosen && chosen == format_) return;
        const CursorGuard busy;
        format_ = nullptr; // what changes meanwhile concerns nobody
        delete std::exchange(panel_, nullptr);
        page_.reset();
        if (chosen) {
            const auto last = FindLastBatch(Question(chosen->id));
            auto [page, fileName, ending] = MakeFormatParameters({request_, *chosen, last, [this] { FollowPage(); }});
            fileName_ = fileName;
            ending_ = ending;
            if (page) pageRow_->addWidget(panel_ = page->Build(this));
            page_ = std::move(page);
            Editor(kFile).SetEditValue(last && !chosen->IsForProgram() ? last->fileName : QString());
        }
        format_ = chosen;
        FollowPage();
    }
    bool WritesFile() const { return !format_ || (!format_->IsForProgram() && (!page_ || page_->WritesFile())); }
    void FollowPage()
    {
        if (!export_) return;
        const bool isReady = format_ && (!page_ || page_->IsReady());
        export_->setEnabled(isReady);
        target_->setVisible(WritesFile());
        Editor(kFile).setEnabled(isReady);
        Editor(kFile).OwnProperties().ReadOnly = page_ && page_->KeepsFileName();
        if (isReady) ProposeFile();
    }
    QString ProposedName() const
    {
        const QString ofPage = page_ ? page_->FileName() : QString();
        return ofPage.isEmpty() ? fileName_ : ofPage;
    }
    // In the folder of last time; a first file goes to the user's documents.
    void ProposeFile()
    {
        const QString name = ProposedName().trimmed();
        const QFileInfo before(File());
        QString folder = before.isAbsolute() ? before.path() : QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
        if (!before.isAbsolute() && !QDir(folder).exists()) folder = QDir::homePath();
        const QString file = name.isEmpty() ? before.fileName() : name;
        Editor(kFile).SetEditValue(file.isEmpty() ? folder + '/' : QDir(folder).filePath(file));
    }
    void AskForFile()
    {
        const bool keepsName = page_ && page_->KeepsFileName();
        QString place = GetObserver().AskFile({.save = !keepsName,
            .isFolder = keepsName,
            .filter = QStringLiteral("Všechny soubory (*.*)|*"),
            .folder = keepsName ? QFileInfo(File()).path() : File(),
            .title = QStringLiteral("Soubor uložit do:")});
        if (place.isEmpty()) return;
        if (keepsName) place = QDir(place).filePath(ProposedName());
        const QString agreed = keepsName ? QString() : place; // that dialog has asked
        if (QFileInfo(place).suffix().isEmpty() && !ending_.isEmpty()) place += '.' + ending_;
        Editor(kFile).SetEditValue(place);
        replaced_ = agreed;
    }

    bool ValidateExportParams()
    {
        if (!PostEditors(*this) || !format_ || (page_ && !page_->Check())) return false;
        if (!WritesFile()) return true;
        const QFileInfo file(File());
        const auto refuse = [&](const QString& problem) {
            FwMessageDlg(problem, DialogType::Error);
            Editor(kFile).setFocus();
            return false;
        };
        if (!file.isAbsolute() || !file.dir().exists()) return refuse(FillText("Cíl %s je nedostupný!!!", {QStringLiteral("exportu")}));
        if (file.fileName().trimmed().isEmpty()) return refuse(QStringLiteral("Není uvedeno jméno souboru"));
        return !file.exists() || File() == replaced_ || ConfirmRisk(FillText("Soubor %s už existuje. Nahradit ho?", {File()}));
    }
    void SaveExportBatch()
    {
        ExportBatch batch;
        batch.format = *format_;
        batch.period = request_.period;
        batch.central = request_.central;
        batch.fkId = request_.fkId;
        batch.fileName = File();
        if (page_) page_->Store(batch);
        if (format_->IsForProgram()) {
            batch.fileName = format_->code;
            batch.contents = format_->pattern;
        }
        if (page_) page_->Answer(choice_);
        choice_.batchId = AddBatch(batch);
    }
    void ConfirmExport()
    {
        if (!ValidateExportParams()) return;
        SaveExportBatch();
        accept();
    }

    const ExportRequest request_;
    const std::vector<ExportFormat> formats_;
    const ExportFormat* format_ = nullptr; // the chosen one
    std::unique_ptr<ParameterPage> page_; // what it asks for; some ask for nothing
    QWidget* panel_ = nullptr; // with the page's editors
    QString fileName_, ending_;
    QString replaced_; // the user agreed
    QVBoxLayout* pageRow_ = nullptr;
    QWidget* target_ = nullptr;
    TfwButton* export_ = nullptr;
    ExportChoice choice_;
};

}

ExportChoice AskExportParameters(const ExportRequest& request)
{
    TfrmExportParams dialog(request);
    return dialog.Execute() ? dialog.Result() : ExportChoice();
}
