/*
 * Checks a status bar made of panels: how many progress boxes a position fills, and how panels
 * divide the width, pick a hint and report clicks. The first test builds a new bar for every row
 * of its table. The second keeps one bar throughout, so its later checks lean on the panels and
 * handlers set up earlier.
 */
#include "shell/status_bar.h"
#include <testkit.h>

TEST(StatusBar, ProgressIsMeasuredBetweenItsEnds)
{
    // The position counts from min: 100 between 50 and 150 is half way and fills 5 of 10 boxes.
    // Past max, without boxes, or with max not above min, the answer is 0.
    const struct {
        int min, max, position, boxes, filled;
    } cases[] = {{0, 100, 0, 10, 0}, {0, 100, 44, 10, 4}, {0, 100, 100, 10, 11}, {50, 150, 100, 10, 5}, {0, 100, 50, 60, 5},
        {0, 100, 101, 10, 0}, {0, 100, 50, 0, 0}, {5, 5, 5, 10, 0}, {0, -1, 0, 10, 0}};
    for (const auto& c : cases) {
        TfwStatusBar bar;
        TfwStatusPanel& panel = bar.AddPanel();
        panel.Style = psProgress;
        panel.ProgressBar.SetMin(c.min);
        panel.ProgressBar.SetMax(c.max);
        panel.ProgressBar.SetPosition(c.position);
        panel.ProgressBar.SetBoxCount(c.boxes);
        EXPECT_EQ(panel.ProgressBar.FilledBoxes(), c.filled) << c.min << ' ' << c.max << ' ' << c.position << ' ' << c.boxes;
        bar.grab();
    }
}

TEST(StatusBar, PanelsShareItsWidthAndHaveTheirOwnHintsAndClicks)
{
    TfwStatusBar bar;
    bar.resize(300, 20);
    bar.setToolTip("lišta");
    bar.AutoHint = true;
    QStringList heard;
    for (const TfwHintType hint : {htParentHint, htSelfHint, htTextHint}) {
        TfwStatusPanel& panel = bar.AddPanel();
        panel.Text = "text";
        panel.Hint = "nápověda";
        panel.HintType = hint;
        panel.Enabled = hint != htSelfHint;
        panel.OnClick = [&](TfwStatusPanel& clicked) { heard.append(QString::number(clicked.HintType())); };
    }
    bar.OnClick = [&] { heard.append("lišta"); };
    EXPECT_EQ(bar.PanelRect(2), QRect(100, 0, 200, bar.height()));
    EXPECT_EQ(bar.HintOf(0) + ' ' + bar.HintOf(1) + ' ' + bar.HintOf(2), "lišta nápověda text");
    // A panel is told before the bar. The middle panel is disabled, so x = 60 reaches just the
    // bar.
    for (const int x : {10, 60, 290}) kit::click(&bar, x, 5);
    EXPECT_EQ(heard.join(' '), "0 lišta lišta 2 lišta");
    bar.showMessage("Uloží záznam");
    EXPECT_EQ(bar.Panel(0).Text(), "Uloží záznam");
    bar.setLayoutDirection(Qt::RightToLeft);
    // Right to left mirrors the panels, so x = 290, the last panel before, now hits the first.
    EXPECT_EQ(bar.PanelAt({290, 5}), 0);
}
