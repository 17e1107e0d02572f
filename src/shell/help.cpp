/*
 * Turns F1 into a help page for the place where the user is. HelpKey catches the key for the whole
 * program, CurrentHelpTopic looks for the form around the focus and maps its class and caption to
 * a topic, and ShowHelpTopic opens the HTML file of that name. For the two editors with pages the
 * topic is refined by the active page, which needs the state kept in pagedEditors from one request
 * to the next. Forms are known by the class name from FormClassOf, so renaming a form class breaks
 * its rules here.
 */
#include "shell/help.h"
#include "base/system.h"
#include "controls/page_control.h"
#include "core/app.h"
#include "core/observer.h"
#include "core/services.h"
#include "shell/dialog.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QApplication>
#include <QBoxLayout>
#include <QDir>
#include <QFile>
#include <QKeyEvent>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QScreen>
#include <QTextBrowser>
#include <cstdlib>
#include <cxxabi.h>
#include <memory>

namespace {

// The dynamic property that SetFormClass writes and FormClassOf reads before it looks at the C++
// type.
constexpr char kFormClass[] = "formClass";

// The last rule that fits wins. A class with * at its end is the beginning of one, a caption with * in front stands anywhere in it.
struct TopicRule {
    const char* formClass;
    const char* caption;
    const char* topic;
};
// General rules must stand above their exceptions: TfrmOsobaAdresy fits both TfrmOsoba* and its
// own row, and gets Osoby_Adresy only because that row comes later. A new row for a single form
// therefore belongs below the pattern that covers it.
constexpr TopicRule kTopicRules[] = {
    {"TfrmJMHZMesZec", "", "JMHZ"},
    {"TfrmProfese", "", "Profese"},
    {"TfrmPracKal", "", "PracKal"},
    {"TfrmProfese", "Skupiny činností", "SkupinyCinnosti"},
    {"TfrmOsoba*", "", "Osoby"},
    {"TfrmOsobaAdresy", "", "Osoby_Adresy"},
    {"TfrmOsobaPrukazy", "", "Osoby_Prukazy"},
    {"TfrmOsobaPrimarniPP", "", "Osoby_Seznam"},
    {"TfrmPerOsobaActiv", "", "Osoby_Cinnosti"},
    {"TfrmPerZpusobOsoba", "", "Osoby_Zpusobilosti"},
    {"TfrmOsobaDuchod", "", "Osoby_Duchod"},
    {"TfrmOsobaZPS", "", "Osoby_ZPS"},
    {"TfrmOsobaRodPris", "", "Osoby_RodPris"},
    {"TfrmOsobaZdrPoj", "", "Osoby_ZdrPoj"},
    {"TfrmOsobaPripocty", "", "Osoby_Pripocty"},
    {"TfrmOsobaSrazky", "", "Osoby_Srazky"},
    {"TfrmOsobaPodklRVD", "", "Osoby_PrijmyJine"},
    {"TfrmOsobaBenefity", "", "Osoby_Benefity"},
    {"TfrmPerHistory", "", "Osoby_Prubeh"},
    {"TfrmPerInfoTools", "", "Osoby_Vyhody"},
    {"TfrmPerInfoInjury", "", "Osoby_Urazy"},
    {"TfrmPerInfoOblig", "", "Osoby_Zavazky"},
    {"TfrmPerInfoMember", "", "Osoby_Clenstvi"},
    {"TfrmPerInfoVarious", "", "Osoby_Ostatni"},
    {"TfrmPerInfo", "", "PerInfoDefinice"},
    {"TfrmPracPomer*", "", "PracPomer"},
    {"TfrmPracPomerMesData", "", "PracPomer_MesData"},
    {"TfrmPracPomerNemDavky", "", "PracPomer_NemDavky"},
    {"TfrmPracPomerSrazky", "", "PracPomer_Srazky"},
    {"TfrmPracPomerPripocty", "", "PracPomer_Pripocty"},
    {"TfrmPracPomerDanSlevy", "", "PracPomer_DanSlevy"},
    {"TfrmPracPomerMesSazby", "", "PracPomer_MesSazby"},
    {"TfrmPracPomerZmenaEs", "", "PracPomer_ZmenaEs"},
    {"TfrmPracPomerPodklPV", "", "PracPomer_PodklPV"},
    {"TfrmPracPomerPodklPD", "", "PracPomer_PodklPD"},
    {"TfrmPracPomerPrimarniPP", "", "PracPomer_Seznam"},
    {"TfrmSrazky", "", "Srazky"},
    {"TfrmMesSazby", "", "MesSazby"},
    {"TfrmNemDavkyHrom", "", "NemDavky"},
    {"TfrmMesData", "", "MesData"},
    {"TfrmPelgarZpravyVP", "", "PoznamkyVP"},
    {"TfrmBenefity", "", "Benefity"},
    {"TfrmDovolena", "", "Dovolena"},
    {"TfrmRokVyrDan", "", "RocniZuctovani"},
    {"TfrmPodily", "", "Podily"},
    {"TfrmUcto", "", "Ucto"},
    {"TfrmPrikazy*", "", "Prikazy"},
    {"TfrmZmenyZdrPoj", "", "ZmenyZdrPoj"},
    {"TfrmZdrPojPPZ", "", "ZdrPojPPZ"},
    {"TfrmCSSZNemPri25", "", "CSSZNemPri25"},
    {"TfrmCSSZHZUPN", "", "CSSZHZUPN"},
    {"TfrmCSSZOZUSPOJ", "", "CSSZOZUSPOJ"},
    {"TfrmCSSZDalsiXML", "", "CSSZDalsiXML"},
    {"TfrmCSSZDZDPN", "", "CSSZDZDPN"},
    {"TfrmExportISPV*", "", "ExportISPV"},
    {"TfrmExportISP", "", "ExportISP"},
    {"TfrmExportZamest", "", "ExportZamest"},
    {"TfrmImportDat", "", "ImportDat"},
    {"TfrmSestavy", "", "Sestavy"},
    {"TfrmVP2EMail", "", "VP2EMail"},
    {"TfrmUVP", "", "UVP"},
    {"TfrmVpaVyber", "", "VpaVyber"},
    {"TfrmPerEmtChangeNewViewer", "", "RPP_Vznik"},
    {"TfrmPerEmtChangeNewEdit", "", "RPP_Vznik"},
    {"TfrmPerEmtChangeUpdViewer", "", "RPP_Zmena"},
    {"TfrmPerEmtChangeUpdEdit", "", "RPP_Zmena"},
    {"TfrmPerEmtChangeEndViewer", "", "RPP_Ukonceni"},
    {"TfrmPerEmtChangeEndEdit", "", "RPP_Ukonceni"},
    {"TfrmSingleGrid", "Typy dotací", "RPP_TypyDotaci"},
    {"TfrmSingleGrid", "Zkušební doba", "RPP_ZkusebniDoba"},
    {"TfrmSingleGrid", "Typy činností", "TypyCinnosti"},
    {"TfrmSingleGrid", "Typy platností", "TypyPlatnosti"},
    {"TfrmPerWorkPlace*", "", "PracPozice"},
    {"TfrmPerActivities", "", "Cinnosti"},
    {"TfrmPerProfese", "", "SkupinyCinnosti"},
    {"TfrmPerProfeseActiv", "", "SkupinyCinnosti"},
    {"TfrmPerQualif", "", "StrukturaZpusobilosti"},
    {"TfrmPerZpusobPlan", "", "Zpusobilosti"},
    {"TfrmPerZpusobBase", "", "Zpusobilosti"},
    {"TfrmPerOrgStruct", "", "StrukturaPracMist"},
    {"TfrmPerPracStru", "", "StrukturaPracovist"},
    {"TfrmOrganiz", "", "UdajeOrganizace"},
    {"TfrmCisel", "", "SystemoveCiselniky"},
    {"TfrmAdresar", "", "Adresar"},
    {"TfrmSeznamHS", "", "SeznamStredisek"},
    {"TfrmMdkod", "", "SeznamMzdKodu"},
    {"TfrmMinMzda", "", "MinimalniMzda"},
    {"TfrmParams", "", "ParametryVypoctu"},
    {"TfrmEvidKDCisla", "", "EvidenceCisel"},
    {"TfrmArchivKD", "", "Archivace"},
    {"TfrmFileStoreAll", "", "FileStore"},
    {"TfrmConfig", "", "Nastaveni"},
    {"TfrmRights", "", "UzivatelskaPrava"},
    {"TfrmViewer", "*Uživatelská práva", "UzivatelskaPrava"},
    {"TfrmSestVyber", "", "PravaKSestavam"},
};

// The two large editors have a topic for each page.
constexpr struct {
    // The objectName of the tab sheet, compared with letter case.
    const char* page;
    const char* topic;
} kPageTopics[] = {
    {"tabKdaZaklUdaje", "PracPomer_ZaklUdaje"},
    {"tabKdaPPV", "PracPomer_PPV"},
    {"tabKdaPracDoba", "PracPomer_PracDoba"},
    {"tabKdaPracZaraz", "PracPomer_PracZaraz"},
    {"tabKdaDovol", "PracPomer_Dovolena"},
    {"tabKdaPrumery", "PracPomer_Prumery"},
    {"tabKdoZakPoj", "PracPomer_ZakPoj"},
    {"tabKdoDan", "PracPomer_Dan"},
    {"tabKdoOdbory", "PracPomer_Odbory"},
    {"tabOsobniUdaje", "Osoby_OsobniUdaje"},
    {"tabVzdelani", "Osoby_Vzdelani"},
    {"tabVyzivOsoby", "Osoby_VyzivOsoby"},
    {"tabOdbory", "Osoby_Odbory"},
    {"tabPerson", "Osoby_SluzKontakty"},
    {"tabNote", "Osoby_Poznamka"},
};

struct PagedEditor {
    // Also the whole topic of the editor itself: a longer one, such as Osoby_Adresy, belongs to a
    // sub-form.
    const char* topicBegin;
    const char* formClass;
    const char* pageControl;
    // What was asked for last: a sub-form's own topic holds until the user turns the page.
    QString formBefore = {}, pageBefore = {};
    // Whether the page decides the topic. It outlives the request, so asking again without any
    // change gives the same answer.
    bool usesPage = false;
};
// Not const: RefinePageTopic writes the last request into these entries. The beginnings must not
// overlap, or one topic would be refined twice.
PagedEditor pagedEditors[] = {{"PracPomer", "TfrmPracPomerEdit", "pgcFrm"}, {"Osoby", "TfrmOsobaEdit", "pgcOsFrm"}};

// The class has to fit in any case; an empty caption in the rule then accepts every window title.
bool Fits(const TopicRule& rule, const QString& formClass, const QString& caption)
{
    const QString wanted = QString::fromUtf8(rule.formClass), wantedCaption = QString::fromUtf8(rule.caption);
    const bool classFits = wanted.endsWith('*') ? formClass.startsWith(wanted.chopped(1)) : formClass == wanted;
    if (!classFits || wantedCaption.isEmpty()) return classFits;
    if (wantedCaption.startsWith('*')) return caption.contains(wantedCaption.mid(1));
    // The rule "Typy činností" takes the title "Typy činností (2)" but not a longer title that
    // merely begins with the same words.
    return caption == wantedCaption || caption.startsWith(wantedCaption + " ("); // and which window of its kind
}

QString TopicOf(const QWidget* form)
{
    QString topic;
    if (!form) return topic;
    // There is no break on a hit, as later rules have to override earlier ones.
    for (const TopicRule& rule : kTopicRules)
        if (Fits(rule, FormClassOf(*form), form->windowTitle())) topic = rule.topic;
    return topic;
}

// Searches all widgets of the program, because the focus may be in a sub-form that lies outside
// the editor. The first widget of the class settles it: the result is empty if that one has no
// such page control or no active page, and also if no editor exists.
QString ActivePage(const PagedEditor& editor)
{
    for (const QWidget* form : QApplication::allWidgets()) {
        if (FormClassOf(*form) != QLatin1StringView(editor.formClass)) continue;
        const auto* pages = dynamic_cast<const TfwPageControl*>(form->findChild<QTabWidget*>(editor.pageControl));
        const TfwTabSheet* page = pages ? pages->GetActivePage() : nullptr;
        return page ? page->objectName() : QString();
    }
    return {};
}

// Decides between the topic of a form and that of the editor's page. Asked in the editor itself,
// the page counts at once. Asked in TfrmOsobaAdresy for the first time, Osoby_Adresy is kept; if
// the user then turns the editor to tabVzdelani and asks there again, the same sub-form with
// another page gives Osoby_Vzdelani. Going to a different sub-form starts over with its own topic.
// A page that the table lacks leaves the topic as it came.
QString RefinePageTopic(PagedEditor& editor, const QString& topic, const QString& formClass)
{
    const QString subForm = topic.size() > qsizetype(strlen(editor.topicBegin)) ? formClass : QString();
    const QString page = ActivePage(editor);
    if (subForm.isEmpty())
        editor.usesPage = true;
    else if (subForm != editor.formBefore)
        editor.usesPage = false;
    else if (page != editor.pageBefore)
        editor.usesPage = true;
    // Stored only after the comparisons above, which need the values of the previous request.
    editor.formBefore = subForm;
    editor.pageBefore = page;
    if (editor.usesPage)
        for (const auto& known : kPageTopics)
            if (page == QLatin1StringView(known.page)) return known.topic;
    return topic;
}

// Climbs from the widget through its parents to the first one with a form class. parentWidget also
// leads out of a dialog to its owner, so a dialog without a form class gets the form it belongs
// to. The result is nullptr without a focus or without a form on the way.
const QWidget* NearestForm(const QWidget* widget)
{
    while (widget && FormClassOf(*widget).isEmpty()) widget = widget->parentWidget();
    return widget;
}

}

// Overrides the name taken from the C++ type, for a form whose type doesn't tell its kind. An
// empty name brings the type's name back.
void SetFormClass(QWidget& form, const QString& name) { form.setProperty(kFormClass, name); }

// Gives the set name as it is, or else the name of the dynamic type if it begins with Tfrm. The
// result is empty for all other widgets, which is how NearestForm tells a form from the controls
// on it.
QString FormClassOf(const QWidget& widget)
{
    const QString given = widget.property(kFormClass).toString();
    if (!given.isEmpty()) return given;
    // Most windows have no meta-object of their own.
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(widget).name(), nullptr, nullptr, nullptr), std::free);
    // Takes off namespaces: "a::TfrmX" becomes "TfrmX". A failed demangling gives a null pointer,
    // which turns into an empty string here and so means no form.
    const QString own = QString::fromLatin1(name.get()).section(QStringLiteral("::"), -1);
    return own.startsWith(QLatin1StringView("Tfrm")) ? own : QString();
}

// Tries the form around the focus, then the active window, and last the active child of the work
// area. A topic is never found without a form, so the loop may dereference it: an empty topic
// begins with neither of the editors' names.
QString CurrentHelpTopic()
{
    const QWidget* form = NearestForm(QApplication::focusWidget());
    if (!form) form = QApplication::activeWindow();
    QString topic = TopicOf(form);
    for (PagedEditor& editor : pagedEditors)
        if (topic.startsWith(QLatin1StringView(editor.topicBegin))) topic = RefinePageTopic(editor, topic, FormClassOf(*form));
    // The work area is asked only when nothing was found so far and a main form exists. Its topic
    // is taken as it is, without a look at the pages.
    if (!topic.isEmpty() || !GetMainFormIntf()) return topic;
    const QMdiSubWindow* child = GetMainFormIntf()->GetWorkArea().activeSubWindow();
    return TopicOf(child ? child->widget() : nullptr);
}

// Tells two failures apart. No topic, or a help folder without the page, means that the form has
// no help yet; a topic without any help folder means that the help is not installed, and the
// message then names the path where the page was expected.
void ShowHelpTopic(const QString& topic)
{
    const QString folder = FindBesideProgram(QStringLiteral("HELP")), file = folder + '/' + topic + ".html";
    if (topic.isEmpty() || (!folder.isEmpty() && !QFile::exists(file))) {
        FwMessageDlg(QStringLiteral("Pro tento formulář zatím není nápověda k dispozici."), DialogType::Information);
        return;
    }
    if (folder.isEmpty()) {
        FwMessageDlg(
            QStringLiteral("Soubor nápovědy nenalezen:\r\n") + QDir::toNativeSeparators(GetApp().GetAppPath() + "HELP/" + topic + ".html"),
            DialogType::Warning);
        return;
    }
    auto* window = new QDialog(QApplication::activeWindow()); // a dialog in use would lock out a window of its own
    // Nothing keeps the pointer after this method returns, so the window has to delete itself when
    // the user closes it.
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->setWindowTitle(InLanguage("Nápověda", "Help"));
    // About 100 characters by 38 lines, but at most nine tenths of the free screen in each
    // direction.
    window->resize(QSize(window->fontMetrics().averageCharWidth() * 100, window->fontMetrics().height() * 38)
                       .boundedTo(window->screen()->availableSize() * 9 / 10));
    auto* pages = new QTextBrowser(window);
    pages->setOpenExternalLinks(true);
    pages->setSource(QUrl::fromLocalFile(file));
    auto* layout = new QVBoxLayout(window);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(pages);
    window->show();
}

// A filter on the application object sees the events of all objects in its thread, so one HelpKey
// serves every window. The application must exist before it is made.
HelpKey::HelpKey(QObject* owner)
    : QObject(owner)
{
    QCoreApplication::instance()->installEventFilter(this);
}

bool HelpKey::eventFilter(QObject* receiver, QEvent* event)
{
    // Qt delivers a key press to the native window object before the widget. Letting that one pass
    // leaves the key to the widget that has the focus.
    if (event->type() != QEvent::KeyPress || !receiver->isWidgetType()) return false;
    const auto* key = static_cast<QKeyEvent*>(event);
    // F1 together with Shift, Ctrl or Alt goes on to the widgets.
    if (key->key() != Qt::Key_F1 || key->modifiers() != Qt::NoModifier) return false;
    Guarded([] { ShowHelpTopic(CurrentHelpTopic()); });
    // The key counts as used even when there was no help to show, so no widget gets to see it.
    return true;
}
