// Who gets payslips by e-mail, and what was sent to whom.
#pragma once
#include "base/variant.h"
#include <QString>

// Runs that sent something are rows of eiParams with this format.
constexpr char kPayslipBatches[] =
    "eip_eifId=(SELECT eifId FROM eiFormats WHERE eifSkupina='EXPORT' AND eifPodSkup='VP2EMAIL' AND eifFormat='VPSEND')";

// Reads once more whom each batch served: the next two queries join these rows. Throws.
void ReadServedPeople();

// Macros: #OBDOBI# the month, 0 for none. #JOIN# INNER for people with a payslip in that month, LEFT for all. #FILTER#: see below.
QString PayslipRecipientsSQL();
constexpr char kReadyForMail[] = "AND kdoVPSend=1 AND kdoVPEmail IS NOT NULL AND kdoHeslo4PDF IS NOT NULL";

QString ServedPeopleSQL(); // a row for each person and batch
QString PayslipBatchesSQL();
bool DeletePayslipBatch(const Variant& eipId); // false: it served somebody whom the user may not see. Throws
QString BatchUserName(); // as batches hold it
QString MailSettingsSQL(); // address and password of everybody who works here
// Addresses that are known of a person: #KDOID#
constexpr char kKnownAddressesSQL[] =
    "SELECT Adresa FROM (SELECT kdoId, kdoVPEmail AS Adresa FROM kdOsoba UNION SELECT kdoId, kdoJobEmail FROM kdOsoba"
    " UNION SELECT sub_kdoId, adrEmail FROM cisSubject JOIN cisAdresy ON adr_subId=subId WHERE sub_tsId=1) A"
    " WHERE kdoId=#KDOID# AND Adresa IS NOT NULL ORDER BY Adresa";
