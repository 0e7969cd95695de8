using static Orvane.Game.KQ_TopMenuCtrl;

namespace Orvane.Game.Tests;

/// <summary>Tests the bar at the top of the menus. Its currencies and shortcuts depend on the menu.</summary>
public sealed class TopBarTests : IDisposable
{
    private readonly ScreenClient game = new();

    public TopBarTests()
    {
        TestTables.Load();
        Account.ResetSlotIndex(0);
        Account.SetServerDateNow(new DateTime(2026, 3, 3, 12, 0, 0));
    }

    private static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    private KQ_TopMenuCtrl Bar => game.Screen.a_vTopMenu!;

    public void Dispose() => game.Dispose();

    [Fact]
    public void All_buttons_of_each_top_bar_style_can_be_tapped()
    {
        foreach (var style in Enum.GetValues<KQ_MenuStyle>())
        {
            Show(style);
            foreach (var button in Bar.Owner.FindAll<Button>())
            {
                // The tap fails if another button is in front. It must not open anything.
                button.Clicked.Clear();
                game.Tap(button.Owner);
            }
        }

        // The last style is an empty bar.
        Assert.Empty(game.Texts);
        Assert.Empty(Bar.Owner.FindAll<Button>());
    }

    [Theory]
    [InlineData(999_999, "999,999")]
    [InlineData(1_234_567, "1,234K")]
    [InlineData(2_147_483_647, "2,147M")]
    public void Gold_amounts_are_shortened_from_one_million(long gold, string expectedText)
    {
        Account.a_lGold = gold;

        Show(KQ_MenuStyle.Shop);

        Assert.Equal(expectedText, game.TextOf("gold"));
    }

    [Theory]
    [InlineData("gold", "Gold\nPays for levelling up gear and skills.")]
    [InlineData("life", "Adventure Points\nUsed to enter stages. They recharge over time.")]
    public void Currency_tooltips_name_the_currency_and_its_use(string currency, string expectedTooltip)
    {
        Show(KQ_MenuStyle.Skill);

        game.Hover($"{currency}/value");
        game.Wait(1);

        Assert.Contains(expectedTooltip, game.Texts);
    }

    /// <summary>
    /// A key for the arena recharges in an hour, and one for the tower (kaya) in eight hours. One frame passes before
    /// the time is shown.
    /// </summary>
    [Theory]
    [InlineData(KQ_MenuStyle.Skill, KQ_ResourceType.adv_point, 60, 0, "60/60", "Max")] // Nothing recharges.
    [InlineData(KQ_MenuStyle.ArenaPrepare, KQ_ResourceType.arena_key, 4, 29, "4/5", "59:30")]
    [InlineData(KQ_MenuStyle.KayaPrepare, KQ_ResourceType.kaya_key, 1, 390 * 60, "1/3", "1h")] // 90 minutes are left.
    public void Recharging_currencies_show_the_time_until_the_next_point(
        KQ_MenuStyle style,
        KQ_ResourceType type,
        int ownedPoints,
        int secondsSinceLastPoint,
        string expectedPoints,
        string expectedTime
    )
    {
        Show(style);

        SetPoints(type, ownedPoints, secondsSinceLastPoint);
        game.Step();

        Assert.Contains(expectedPoints, game.Texts);
        Assert.Contains(expectedTime, game.Texts);
    }

    [Fact]
    public void If_the_last_point_is_in_the_future_the_full_time_is_shown()
    {
        Show(KQ_MenuStyle.Skill);

        // This can happen if a clock was changed.
        SetPoints(KQ_ResourceType.adv_point, count: 7, secondsAgo: -500);
        game.Step();

        // An adventure point recharges in three minutes.
        Assert.Contains("7/60", game.Texts);
        Assert.Contains("03:00", game.Texts);
    }

    [Fact]
    public void During_a_plunder_the_guild_screen_shows_plunder_keys_instead_of_territory_keys()
    {
        Show(KQ_MenuStyle.Guild);
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;

        // A key recharges in eight hours, so the player has got the third one since then.
        SetPoints(KQ_ResourceType.Plunder_key, count: 2, secondsAgo: 9 * 3600);
        game.Step();

        Assert.Contains("3/3", game.Texts);
        Assert.Contains("Max", game.Texts);
        Assert.False(Bar.GetActiveOBJ(KQ_MenuObjects.TerritoryKey)!.Active);
    }

    [Fact]
    public void The_top_bar_updates_when_a_point_recharges_and_a_full_bar_allocates_nothing()
    {
        // The last point is missing. It recharges in three minutes, which is in a second.
        SetPoints(KQ_ResourceType.adv_point, count: 59, secondsAgo: 179);
        Show(KQ_MenuStyle.Inventory);

        game.WaitForText("60/60");

        // Now the bar is full and does not change any more, so it must cause no garbage.
        Assert.Equal(0, game.BytesOfFrames());
    }

    [Fact]
    public void The_shortcut_of_the_open_screen_is_disabled()
    {
        Show(KQ_MenuStyle.Skill);

        // The skill screen is open.
        Bar.SwitchShortCutButton(KQ_CurrnetSceneMark.Skill);

        Assert.False(game.CanTap("skills"));
        Assert.True(game.CanTap("items"));
    }

    [Fact]
    public void An_open_profile_can_be_closed_by_the_game_and_by_its_button()
    {
        // This callback notes that a profile has closed.
        Bar.SetCharacterDetialInfoClose([game.Note("closed")]);

        // No profile is open yet, so there is nothing to close.
        Bar.CloseUserInfo();
        Assert.Empty(game.Ran);

        Show(KQ_MenuStyle.UserInfo);
        Bar.CloseUserInfo();
        Assert.Equal(["closed"], game.Ran);

        game.Tap("profileClose");
        Assert.Equal(["closed", "closed"], game.Ran);
    }

    [Fact]
    public void The_list_of_modes_shows_keys_and_opening_hours_and_omits_modes_for_which_a_key_is_missing()
    {
        // The service sends seconds after midnight. A repeated time has the seconds after the full hour instead, and a
        // last digit that stands for even or odd hours.
        const int halfPastEvenHours = 1800_0;
        const int nineInTheEvening = 21 * 3600;
        const int quarterOfAnHour = 900;

        // The player has all five keys for the arena, and no other keys.
        SetPoints(KQ_ResourceType.arena_key, count: 5, secondsAgo: 0);
        // These are the opening times of the battlefield and the plunder. It is noon, but the battlefield is already
        // open.
        game.Screen.OnBattleSchedule([halfPastEvenHours, nineInTheEvening], [quarterOfAnHour, quarterOfAnHour]);
        KQ_AccountCtrl.a_eBattleStatus = KQ_BattleStatusType.start;

        var list = game.Screen.AddPopup<KQ_ContentsMovePopupCtrl>(KQ_Constant.m_strContentsMovePopupUI)!;

        // The list can contain all modes up to the plunder.
        list.m_ePlaces = Enum.GetValues<KQ_StageType>()[..((int)KQ_StageType.plunder + 1)];
        list.Activate();
        game.Settle();

        // The account has keys for the arena. The other three modes need none.
        Assert.Equal(4, game.Screen.Owner.FindAll<KQ_ContentsMoveItemCtrl>().Count());
        string[] modes = ["Trial of Valour", "Battlefield", "Arena", "Plunder"];
        Assert.All(modes, mode => Assert.Contains(mode, game.Texts));
        // With five of five keys, the list also says that this is the maximum.
        Assert.Contains("5 / 5", game.Texts);
        Assert.Contains("Max", game.Texts);
        Assert.True(game.Hides("text_key_ui_day_dungeon"));

        // Only the plunder is closed now, because it opens in the evening.
        Assert.Single(game.Texts, text => text.StartsWith("Opens "));
    }

    [Fact]
    public void The_entrance_label_shows_the_channel_ignores_touches_and_disappears()
    {
        // The player enters channel 7 of the battlefield.
        game.Screen.AddPopup<KQ_EntranceCtrl>(KQ_Constant.m_strEntrancePopupUI)!
            .ResetLabel(KQ_StageType.battlefield, "text_key_ui_playlist_battlefield", iLocalNo: 7);
        game.Settle();
        Assert.True(game.Shows("Channel 7"));
        Assert.True(game.Shows("You've entered Battlefield."));

        // Buttons of the screen can be tapped although the label is open.
        Assert.True(game.CanTap("back"));

        game.Wait(3);
        Assert.Equal(0, game.Popups);
    }

    /// <summary>Sets how many points of a currency the account has, and when it got the last one.</summary>
    private static void SetPoints(KQ_ResourceType type, int count, int secondsAgo)
    {
        var row = JsonNode.Object();
        KQ_JSONCtrl.Set(row, KQ_AccountCtrl.m_strResourceTypeKEY, (int)type);
        KQ_JSONCtrl.Set(row, KQ_AccountCtrl.m_strResourceCountKEY, count);
        KQ_JSONCtrl.Set(row, KQ_AccountCtrl.m_strResourceTimeKEY, Account.GetServerDateNow().AddSeconds(-secondsAgo));
        Account.OnAPI_RESOURCE_UPDATE(JsonNode.Array([row]));
    }

    private void Show(KQ_MenuStyle style)
    {
        Bar.a_eMenuType = style;
        Bar.ResetMenuStyle();
        game.Step();
    }
}
