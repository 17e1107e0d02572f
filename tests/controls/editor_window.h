// A window for editors under test.
#pragma once
#include "testkit.h"
#include <QVBoxLayout>
#include <QWidget>

struct EditorWindow : QWidget {
    EditorWindow() { new QVBoxLayout(this); }
    template <typename E> E& Add()
    {
        auto* edit = new E(this);
        layout()->addWidget(edit);
        return *edit;
    }
};
