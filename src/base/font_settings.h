// The font in which the program's own windows and editors write.
#pragma once

struct TfwFontSettings {
    int Charset = 238; // 238: Central European
    int Size = 8; // points
    int CodePage = 1250;

    static TfwFontSettings& Current()
    {
        static TfwFontSettings settings;
        return settings;
    }
};
