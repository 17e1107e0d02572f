// Codes of all payroll reports. Those that no procedure serves yet say that they have no data.
#include "reports/procedures/procedures.h"

QStringList ReportCodes()
{
    static const char* const kCodes =
        "pam503 pam505 pam506 pam556 pam560 pam564 pam5641 pam565 pam583 pam5871 pam58701 pam600 pam601 pam602 pam603 pam604 "
        "pam605 pam606 pam607 pam608 pam609 pam610 pam6100 pam6101 pam611 pam6111 pam6112 pam612 pam613 pam615 pam616 pam617 "
        "pam618 pam619 pam6191 pam682 pam6821 pam650 pam652 pam700 pam701 pam702 pam703 pam704 pam705 pam706 pam707 pam708 pam709 "
        "pam710 pam711 pam713 pam714 pam715 pam719 pam722 pam723 pam725 pam7251 pam729 pam7291 pam7292 pam7293 pam7294 pam7295 "
        "pam730 pam731 pam733 pam734 pam736 pam737 pam739 pam740 pam750 pam751 pam752 pam7521 pam7522 pam7523 pam7524 pam7525 "
        "pam7526 pam7527 pam7528 pam75281 pam7529 pam753 pam754 pam7540 pam7541 pam7542 pam755 pam7551 pam7552 pam756 pam757 "
        "pam7581 pam7582 pam7583 pam759 pam760 pam761 pam762 pam764 pam7641 pam7642 pam7643 pam7644 pam7645 pam7646 pam765 "
        "pam7651 pam766 pam7661 pam767 pam7671 pam7672 pam7673 pam7674 pam7675 pam768 pam771 pam772 pam776 pam777 pam782 pam783 "
        "pam790 pam791 pam7913 pam7931 pam7932 pam7933 pam7934 pam7935 pam7941 pam7942 pam7943 pam854 pam8541 pam862 pam863 "
        "pam8631 pam865 pam866 pam8661 pam867 pam8671 pam869 pam870 pam8701 pam871 pam872 pam873 pam874 pam8741 pam8742 pam8743 "
        "pam8744 pam875 pam8751 pam8752 pam8753 pam8754 pam8755 pam8756 pam8757 pam8758 pam876 pam877 pam8771 pam8772 pam8773 "
        "pam8774 pam8775 pam8777 pam878 pam8781 pam8782 pam8783 pam8784 pam8785 pam8786 pam8787 pam879 pam880 pam890 pam892 "
        "pam8921 pam893 pam893A4 pam893A5 pam8931A4 pam8931A5 pam894 pam897 pam8971 pam898 pam8981 pam8982 pam8983 pam8984 "
        "pam8985 pam899 pam8991 pam8992 pamOznameniZP pamHromadnyPrikaz pamPruvodkaCS pamPruvodkaZP pmdeloran01 pmmurelo01 "
        "pmmurelo02 pmmurelo03 pmquambe01 pmferolit01 pmferolit02 pmferolit03 pmferolit04 pmferolit05 pmferolit06 pmhasmuro01 "
        "pmhasmuro02 pmsaborn01 pmverbos01 pmverbos02 pmverbos03 pmverbos04 pmverbos729 pmwaltimo01 pmgribel705A pmgribel706A "
        "pmlusatin01 pmtumek01 pmkalindo01 pmkalindo02 pmdrusov01 xNoData";
    return QString::fromLatin1(kCodes).split(' ');
}
