// Orders of trainings, courses and examinations, and who takes part in them. Both are rows of pZpusobObj.
#pragma once
#include "core/ds.h"
#include <QStringList>

QString OrdersSQL(const QString& conditions); // " AND .."
QString ParticipantsSQL(); // with what was recorded of them, and the document that the order issues
QString OrderedNodesSQL(); // every node of the tree (Uzel) with its name and those above it: what an order can be for
QString SuppliersSQL(); // cost centres (dodTyp I) and organisations (E) by dodId

QString CompleteOrder(DataSet& order); // before a post: what is wrong; empty: its name and number are there
QChar SupplierKind(const Variant& orderKind); // of an order's zpoTypIntExt: I a cost centre, E an organisation
QString CompleteParticipant(DataSet& participant); // the same for a row that somebody changes
QString WhyOrderIsKept(const QStringList& orders);
void CopyOrder(const Variant& order); // without its people; throws

// Who can be added: people whose plan has a competence of the order, by the plan's own conditions; or anybody.
QString OrderCandidatesSQL(const Variant& order, const QString& planConditions);
QString FreeCandidatesSQL(const Variant& order);
struct Participant {
    int person;
    QString competence;
};
// All or nothing, without those who are in the order by now; throws.
void AddParticipants(const Variant& order, const std::vector<Participant>& participants);
