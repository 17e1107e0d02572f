// Settings that are found by name and tell their owner of changes. Stored layouts reach them by dotted path.
#pragma once
#include "base/variant.h"
#include <functional>
#include <vector>

class NamedProperty;

class PropertyOwner {
public:
    // `part` is the owner's name within `whole`, which hears of its changes: view.OptionsView.Footer
    explicit PropertyOwner(PropertyOwner* whole = nullptr, const char* part = "");
    virtual ~PropertyOwner();
    PropertyOwner(const PropertyOwner&) = delete;

    NamedProperty* Find(const QString& path) const; // letter case ignored; nullptr when missing
    PropertyOwner* FindPart(const QString& path) const; // "OptionsView", "Bands.0"
    const std::vector<NamedProperty*>& All() const { return all_; }
    const std::vector<PropertyOwner*>& Parts() const { return parts_; }
    const char* PartName() const { return part_; }
    void AssignValues(const PropertyOwner& source); // what both have, parts too

    virtual void PropertyChanged(const NamedProperty& property);

protected:
    virtual PropertyOwner* PartNamed(const QString& name) const; // parts that come and go: items of a list

private:
    friend class NamedProperty;
    PropertyOwner* whole_;
    const char* part_;
    std::vector<NamedProperty*> all_;
    std::vector<PropertyOwner*> parts_;
};

class NamedProperty {
public:
    NamedProperty(PropertyOwner& owner, const char* name);
    NamedProperty(const NamedProperty&) = delete;
    virtual ~NamedProperty() = default;
    const char* Name() const { return name_; }
    virtual Variant Get() const { return {}; } // null where a setting is no plain value
    virtual bool Set(const Variant&) { return false; }
    virtual const char* const* Choices() const { return nullptr; } // of an enumeration, nullptr behind the last
    virtual void CopyFrom(const NamedProperty& other) { Set(other.Get()); } // nothing when the other is of another type

protected:
    void Changed() { owner_.PropertyChanged(*this); }

private:
    PropertyOwner& owner_;
    const char* name_;
};

// Enumerations are stored by these names, in the order of their values, nullptr behind the last.
template <typename E> inline constexpr const char* const* kEnumNames = nullptr;
int FindEnumName(const char* const* names, const QString& name); // letter case ignored; -1 when unknown

// Read it as p.Footer(), write p.Footer = true.
template <typename T> class Property : public NamedProperty {
public:
    Property(PropertyOwner* owner, const char* name, T initial = {})
        : NamedProperty(*owner, name)
        , value_(std::move(initial))
    {
    }
    const T& operator()() const { return value_; }
    void operator=(T value)
    {
        if (value_ == value) return;
        value_ = std::move(value);
        Changed();
    }
    Variant Get() const override
    {
        if constexpr (std::is_enum_v<T>)
            return QString::fromLatin1(kEnumNames<T>[int(value_)]);
        else if constexpr (std::is_constructible_v<Variant, const T&>)
            return Variant(value_);
        else
            return {};
    }
    bool Set(const Variant& v) override
    {
        if constexpr (std::is_same_v<T, bool>)
            *this = v.ToBool(value_);
        else if constexpr (std::is_same_v<T, int>)
            *this = int(v.ToInt(value_));
        else if constexpr (std::is_same_v<T, double>)
            *this = v.ToDouble(value_);
        else if constexpr (std::is_same_v<T, QString>)
            *this = v.ToText();
        else if constexpr (std::is_same_v<T, Variant>)
            *this = v;
        else if constexpr (std::is_enum_v<T>) {
            const int found = FindEnumName(kEnumNames<T>, v.ToText());
            if (found < 0) return false;
            *this = T(found);
        } else
            return false;
        return true;
    }
    const char* const* Choices() const override
    {
        if constexpr (std::is_enum_v<T>)
            return kEnumNames<T>;
        else
            return nullptr;
    }
    void CopyFrom(const NamedProperty& other) override
    {
        if (auto* same = dynamic_cast<const Property*>(&other)) *this = same->value_;
    }

private:
    T value_;
};

// A setting that lives elsewhere: in a controller, or worked out.
class LinkedProperty : public NamedProperty {
public:
    LinkedProperty(PropertyOwner* owner, const char* name, std::function<Variant()> get, std::function<void(const Variant&)> set)
        : NamedProperty(*owner, name)
        , get_(std::move(get))
        , set_(std::move(set))
    {
    }
    Variant Get() const override { return get_(); }
    bool Set(const Variant& v) override
    {
        set_(v);
        return true;
    }

private:
    std::function<Variant()> get_;
    std::function<void(const Variant&)> set_;
};

// Several switches stored as one text: "[dcoAnsiSort,dcoSaveExpanding]". Names that nobody knows are passed over.
struct NamedSwitch {
    const char* name;
    bool* value;
};
QString SwitchesToText(const std::vector<NamedSwitch>& switches);
void SwitchesFromText(const std::vector<NamedSwitch>& switches, const QString& text);
