// What health insurers get as documents: XML by their schemas, or data for their own PDF forms.
#pragma once
#include "base/variant.h"
#include <functional>

// Of a record (from 0), of its batch or the employer; see built_in_formats.cpp.
using FormatValue = std::function<Variant(const QString& column, int record)>;
using DocumentWriter = QByteArray (*)(const FormatValue& value, int records);

QByteArray WriteInsuredChanges(const FormatValue& value, int records); // "HOZ_XML"
QByteArray WritePremiumOverview(const FormatValue& value, int records); // "PPZ_XML": the first record, others are refused later
QByteArray WriteInsuredChangesForm(const FormatValue& value, int records); // "HOZ_XDP"
QByteArray WritePremiumOverviewForm(const FormatValue& value, int records); // "PPZ_XDP"
