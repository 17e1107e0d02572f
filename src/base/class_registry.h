// Makes objects from the names of their classes, as stored layouts and form tables give them.
#pragma once
#include "base/error.h"
#include <QHash>
#include <functional>
#include <memory>

// ClassRegistry<Editor, QWidget*> makes editors from a parent. Letter case is ignored.
template <typename Base, typename... Arguments> class ClassRegistry {
public:
    using Factory = std::function<std::unique_ptr<Base>(Arguments...)>;

    void Add(const QString& name, Factory factory)
    {
        if (Has(name)) throw Error(QStringLiteral("Třída %1 je již registrována.").arg(name));
        factories_.insert(name.toLower(), std::move(factory));
    }
    template <typename Class> void Add(const QString& name)
    {
        Add(name, [](Arguments... arguments) -> std::unique_ptr<Base> { return std::make_unique<Class>(arguments...); });
    }
    bool Has(const QString& name) const { return factories_.contains(name.toLower()); }
    std::unique_ptr<Base> Create(const QString& name, Arguments... arguments) const // nullptr for an unknown name
    {
        auto found = factories_.find(name.toLower());
        return found == factories_.end() ? nullptr : (*found)(arguments...);
    }

private:
    QHash<QString, Factory> factories_;
};
