// A database of its own for each test, with the administrator logged in, and an observer that answers and looks on.
#pragma once
#include "core/app.h"
#include "core/db.h"
#include "core/ds.h"
#include <QTemporaryDir>
#include <testkit.h>

struct TestObserver : Observer {
    QStringList messages;
    DialogResult answer = DialogResult::Yes;
    bool connectionLost = false;

    TestObserver() { SetObserver(this); }
    ~TestObserver() override { SetObserver(nullptr); }
    DialogResult ShowMessage(const Message& message) override
    {
        messages.append(message.text);
        return answer;
    }
    void ConnectionLost() override { connectionLost = true; }
};

using SampleMaker = void (*)(Database& database, const QString& scripts); // see NewDatabase

struct DatabaseTest : testing::Test {
    static constexpr char kPassword[] = "tajné heslo";
    QTemporaryDir folder;
    TestObserver observer;

    explicit DatabaseTest(SampleMaker sample = nullptr); // with the small company
    ~DatabaseTest() override;
    // A table t(id, name, amount, kind) with `rows` rows: "name 1" and so on, kind 0 and 1 by turns.
    static void MakeTable(int rows);
    // A new user of the group of all users, logged in. Answers his usgID.
    static QString LogInAs(const QString& login, const QString& password = "heslo123");
    static void LogInAsPayClerk(const QString& login); // of the group that sees pay, too

    static Variant Value(const QString& sql); // of the first row
    static QStringList Rows(const QString& sql); // cells joined by "|"
};
