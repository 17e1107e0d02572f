// Bags of named values that forms and services pass to each other.
#pragma once
#include "base/variant.h"
#include <memory>
#include <vector>

// Names are compared without letter case and keep the order in which they came.
class TfwBaseProperties {
public:
    virtual ~TfwBaseProperties() = default;
    virtual void Assign(const TfwBaseProperties* source); // adds to what is here; nothing for no source
    bool Exists(const QString& name) const { return Find(name) >= 0; }
    virtual bool IsEmpty() const { return items_.empty(); }

    Variant GetValue(const QString& name) const; // null when missing
    QObject* GetObject(const QString& name) const { return GetValue(name).ToObject(); } // nullptr when missing or gone
    void SetValue(const QString& name, const Variant& value);
    void SetObject(const QString& name, QObject* object) { SetValue(name, object); } // not owned
    void Clear() { items_.clear(); }
    int Count() const { return int(items_.size()); }
    const QString& GetName(int index) const { return items_.at(index).name; }

private:
    struct TfwProperty {
        QString name;
        Variant value;
    };
    int Find(const QString& name) const;
    std::vector<TfwProperty> items_;
};

// With callbacks: several methods may listen to one name. What they are called with may carry an answer back.
class TfwProperties : public TfwBaseProperties {
public:
    void Assign(const TfwBaseProperties* source) override;
    bool IsEmpty() const override { return TfwBaseProperties::IsEmpty() && events_.empty(); }

    // The place of a new name among the names, of a method among its name's; one behind that when it was there already.
    template <typename T, typename C> int AddCallback(const QString& name, T* object, void (C::*method)(Variant&))
    {
        return Add(name, std::make_shared<Method<C>>(object, method));
    }
    template <typename T, typename C> void RemoveCallback(const QString& name, T* object, void (C::*method)(Variant&))
    {
        Remove(name, Method<C>(object, method));
    }
    void FireCallbacks(const QString& name, Variant& parameter) const;
    void FireCallbacks(const QString& name) const
    {
        Variant none;
        FireCallbacks(name, none);
    }

private:
    struct TfwEventData {
        virtual ~TfwEventData() = default;
        virtual void Call(Variant& parameter) const = 0;
        virtual bool IsSame(const TfwEventData& other) const = 0;
    };
    template <typename C> struct Method : TfwEventData {
        C* object;
        void (C::*method)(Variant&);
        Method(C* o, void (C::*m)(Variant&))
            : object(o)
            , method(m)
        {
        }
        void Call(Variant& parameter) const override { (object->*method)(parameter); }
        bool IsSame(const TfwEventData& other) const override
        {
            const auto* same = dynamic_cast<const Method*>(&other);
            return same && same->object == object && same->method == method;
        }
    };
    using Callback = std::shared_ptr<const TfwEventData>;
    struct Event {
        QString name;
        std::vector<Callback> callbacks;
    };
    int Add(const QString& name, const Callback& callback);
    void Remove(const QString& name, const TfwEventData& callback);
    int FindEvent(const QString& name) const;
    std::vector<Event> events_;
};

class TfwParams : public TfwBaseProperties {
public:
    QString Text; // the name of the form that they are meant for
    void Assign(const TfwBaseProperties* source) override;
};
