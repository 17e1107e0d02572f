// Asks for some of the settings that stand in one text, as "UsePages=1;RefreshTimer=30". The others in it stay as they are.
#pragma once
#include <QString>
#include <vector>

struct AskedSetting {
    enum class Kind { Text, Box, Whole }; // a box is 1 or 0, a number without decimals from 0
    const char* name;
    QString caption;
    Kind kind = Kind::Text;
    int highest = 0;
    bool shown = true; // false: written as it was
};

bool EditSettings(const char* form, const QString& title, const std::vector<AskedSetting>& asked, QString& text); // false: cancelled
