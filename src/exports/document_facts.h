// What the offices take: the elements of each document in their order, how often each may occur and what it may hold. One checker reads
// these facts, before anything leaves and in tests. document_facts.def has them:
//
//   NN ~[0-9]*                   a pattern that values refer to
//   ONZ2022                      the end of a document's namespace
//     ONZ                        its root; indentation is nesting
//       @version? text           an attribute, of this kind; ? may be missing
//       employee{1,1500}         so often; {0,} any number
//         name NN #1..50         letters
//         year whole 2000..2100  numbers; `14,2` digits and those behind the point
//         sme text =A|N          one of these
//         adr :address           what stands below this name
//         |                      one of what is inside; & all of it
#pragma once
#include <QString>
#include <optional>
#include <vector>

struct DocumentFault {
    enum class Kind { Missing, Negative, Characters, TooLong, Form, Misplaced };
    Kind kind;
    QString place; // "/ONZ/employee/client/birth/@cit"
    int record = 0; // which of the document's records, from 1; 0: it belongs to none
    QString detail = {}; // the forbidden characters, the greatest length
    QString Tell(const QString& field) const; // as its reader calls it
};

std::optional<std::vector<DocumentFault>> CheckDocument(const QByteArray& document); // nothing: its schema isn't known
