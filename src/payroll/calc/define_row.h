// Declares struct ROW and its RowInfo from the list in ROW_COLUMNS; ROW_TABLE names the table. Included once per row, so no guard.
// A list holds lines COLUMN(kind, name), EDITED(kind, name), IDENTITY(name) and JOINED(kind, name, from).
namespace payroll {

struct ROW {
#define COLUMN(type, name) kind::type name{};
#define EDITED(type, name) kind::type name{};
#define IDENTITY(name) kind::Int name{};
#define JOINED(type, name, from) kind::type name{};
#include ROW_COLUMNS
#undef COLUMN
#undef EDITED
#undef IDENTITY
#undef JOINED
};

template <> struct RowInfo<ROW> {
    static constexpr const char* table = ROW_TABLE;
    static constexpr Column<ROW> columns[] = {
#define COLUMN(type, name) {#name, ColumnKind::type, ColumnSource::Own, &ROW::name},
#define EDITED(type, name) {#name, ColumnKind::type, ColumnSource::Edited, &ROW::name},
#define IDENTITY(name) {#name, ColumnKind::Int, ColumnSource::Identity, &ROW::name},
#define JOINED(type, name, from) {#name, ColumnKind::type, ColumnSource::Joined, &ROW::name, from},
#include ROW_COLUMNS
#undef COLUMN
#undef EDITED
#undef IDENTITY
#undef JOINED
    };
};

} // namespace payroll

#undef ROW
#undef ROW_TABLE
#undef ROW_COLUMNS
