// The flavours of an editor kind, made from its properties class P and its common base C:
//   class TfwXyzProperties : public KindProperties<Base, "TfwXyzProperties", "fwXyz"> { settings };
//   class TfwCustomXyz : public EditOf<TfwXyzProperties> { behaviour };
//   using TfwXyz = FreeEdit<TfwCustomXyz, "TfwXyz">;
//   using TfwDBXyz = BoundEdit<TfwCustomXyz, "TfwDBXyz">;
//   using TfwEditRepositoryXyzItem = RepositoryItem<TfwXyzProperties, "TfwEditRepositoryXyzItem">;
#pragma once
#include "controls/custom_edit.h"
#include <algorithm>

template <size_t N> struct NameText {
    char text[N];
    constexpr NameText(const char (&s)[N]) { std::copy_n(s, N, text); }
};

template <typename Base, NameText Name, NameText Offered> class KindProperties : public Base {
public:
    static constexpr const char* kClassName = Name.text;
    QString ClassName() const override { return QString::fromLatin1(Name.text); }
    QString Description() const override { return QString::fromLatin1(Offered.text); }
};

template <typename P, typename Base = CustomEdit> class EditOf : public Base {
public:
    using PropertiesClass = P;
    explicit EditOf(QWidget* parent, std::unique_ptr<EditProperties> properties = std::make_unique<P>())
        : Base(parent, std::move(properties))
    {
    }
    P& GetProperties() const { return static_cast<P&>(this->OwnProperties()); }

protected:
    const P& Active() const { return static_cast<const P&>(this->ActiveProperties()); }
};

template <typename Custom, NameText Name> class FreeEdit : public Custom {
public:
    static constexpr const char* kClassName = Name.text;
    explicit FreeEdit(QWidget* parent = nullptr)
        : Custom(parent)
    {
        this->Start();
    }
    QString ClassName() const override { return QString::fromLatin1(Name.text); }
};

template <typename Custom, NameText Name> class BoundEdit : public Custom {
public:
    static constexpr const char* kClassName = Name.text;
    explicit BoundEdit(QWidget* parent = nullptr)
        : Custom(parent)
    {
        this->Bind();
        this->Start();
    }
    QString ClassName() const override { return QString::fromLatin1(Name.text); }
    FieldDataLink& DataBinding() const { return *this->Binding(); }
};

template <typename P, NameText Name> class RepositoryItem : public EditRepositoryItem {
public:
    static constexpr const char* kClassName = Name.text;
    explicit RepositoryItem(QObject* owner = nullptr)
        : EditRepositoryItem(std::make_unique<P>(), owner)
    {
    }
    P& GetProperties() const { return static_cast<P&>(EditRepositoryItem::GetProperties()); }
};
