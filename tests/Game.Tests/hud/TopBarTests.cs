using static Orvane.Game.KQ_TopMenuCtrl;

namespace Orvane.Game.Tests;

/// <summary>Tests the bar at the top of the menus. Its currencies and shortcuts depend on the menu.</summary>
public sealed class TopBarTests : IDisposable
{
    // Name of the adventure points in the layout.
    private const string AdventurePoints = "life";

    private readonly ScreenClient game = new();

    public TopBarTests()
    {
        TestTables.Load();
        Account.ResetSlotIndex(0);
        Account.SetServerDateNow(new DateTime(2026, 3, 3, 12, 0, 0));
    }

    private static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    private KQ_TopMenuCtrl Bar => game.Screen.a_vTopMenu!;

    /// <summary>Number of profiles that have closed since <see cref="CountClosedProfiles"/>.</summary>
    private int ClosedProfiles => game.CallbacksThatRan.Count;

    /// <summary>The names of the modes in the list that <see cref="OpenListOfModes"/> opens.</summary>
    private IEnumerable<string> ListedModes =>
        game
            .Screen.Owner.FindAll<KQ_ContentsMoveItemCtrl>()
            .Select(row => row.m_vLabel![(int)KQ_ContentsMoveItemCtrl.KQ_Label.title]!.PlainText);

    public void Dispose() => game.Dispose();

    [Fact]
    public void All_buttons_of_each_top_bar_style_can_be_tapped()
    {
        foreach (var style in Enum.GetValues<KQ_MenuStyle>())
        {
            Show(style);
            foreach (var button in Bar.Owner.FindAll<Button>())
            {
                // The button must not open another screen here.
                button.Clicked.Clear();

                // This fails if something covers the button.
                game.Tap(button.Owner);
            }
        }
    }

    [Fact]
    public void The_top_bar_without_a_style_is_empty()
    {
        Show(KQ_MenuStyle.Inventory);

        Show(KQ_MenuStyle.None);

        Assert.Empty(game.Texts);
        Assert.Empty(Bar.Owner.FindAll<Button>());
    }

    [Theory]
    [InlineData(999_999, "999,999")]
    [InlineData(1_234_567, "1,234K")]
    [InlineData(2_147_483_647, "2,147,483K")]
    public void Gold_amounts_are_shortened_from_one_million(long gold, string expectedText)
    {
        Account.a_lGold = gold;

        Show(KQ_MenuStyle.Shop);

        Assert.Equal(expectedText, game.TextOf("gold"));
    }

    /// <summary>Without a portrait, the experience is below the title or the name.</summary>
    [Theory]
    [InlineData(KQ_MenuStyle.Lobby)]
    [InlineData(KQ_MenuStyle.ArenaPrepare)]
    [InlineData(KQ_MenuStyle.UserInfo)]
    public void The_town_the_arena_menu_and_profiles_show_how_much_experience_the_player_has(KQ_MenuStyle style)
    {
        Show(style);

        Assert.True(Bar.GetActiveOBJ(KQ_MenuObjects.ExpBar)!.ActiveInTree);
    }

    [Theory]
    [InlineData("gold", "Gold\nPays for levelling up gear and skills.")]
    [InlineData(AdventurePoints, "Adventure Points\nUsed to enter stages. They recharge over time.")]
    public void Currency_tooltips_name_the_currency_and_its_use(string currency, string expectedTooltip)
    {
        Show(KQ_MenuStyle.Skill);

        game.Hover($"{currency}/value");
        game.Wait(1);

        Assert.Contains(expectedTooltip, game.Texts);
    }

    [Fact]
    public void If_no_adventure_points_are_missing_the_top_bar_says_that_this_is_the_maximum()
    {
        Show(KQ_MenuStyle.Skill);

        SetPoints(KQ_ResourceType.adv_point, count: 60);
        game.Step();

        Assert.Contains("60/60", game.Texts);
        Assert.Contains("Max", game.Texts);
    }

    /// <summary>A key for the arena recharges in one hour.</summary>
    [Fact]
    public void The_top_bar_shows_the_minutes_and_seconds_until_the_next_key()
    {
        Show(KQ_MenuStyle.ArenaPrepare);

        SetPoints(KQ_ResourceType.arena_key, count: 4, sinceLast: TimeSpan.FromMinutes(10));
        game.Step();

        // Since then, one frame has passed.
        Assert.Contains("4/5", game.Texts);
        Assert.Contains("49:59", game.Texts);
    }

    /// <summary>A key for the tower (kaya) recharges in eight hours.</summary>
    [Fact]
    public void More_than_an_hour_until_the_next_key_is_shown_in_whole_hours()
    {
        Show(KQ_MenuStyle.KayaPrepare);

        SetPoints(KQ_ResourceType.kaya_key, count: 1, sinceLast: TimeSpan.FromHours(6.5));
        game.Step();

        Assert.Contains("1/3", game.Texts);
        Assert.Contains("1h", game.Texts);
    }

    [Fact]
    public void If_the_last_point_is_in_the_future_the_full_time_is_shown()
    {
        Show(KQ_MenuStyle.Skill);

        // This can happen if a clock was changed.
        SetPoints(KQ_ResourceType.adv_point, count: 7, sinceLast: TimeSpan.FromMinutes(-8));
        game.Step();

        // An adventure point recharges in three minutes.
        Assert.Contains("7/60", game.Texts);
        Assert.Contains("03:00", game.Texts);
    }

    [Fact]
    public void During_a_plunder_the_guild_screen_shows_plunder_keys_instead_of_territory_keys()
    {
        Show(KQ_MenuStyle.Guild);
        SetPoints(KQ_ResourceType.Plunder_key, count: 3);

        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;
        game.Step();

        Assert.Contains("3/3", game.Texts);
        Assert.False(Bar.GetActiveOBJ(KQ_MenuObjects.TerritoryKey)!.Active);
    }

    [Fact]
    public void A_plunder_key_recharges_in_eight_hours()
    {
        // The bar shows plunder keys only during a plunder.
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;
        Show(KQ_MenuStyle.Guild);

        SetPoints(KQ_ResourceType.Plunder_key, count: 2, sinceLast: TimeSpan.FromHours(8));
        game.Step();

        // The third key is there, and players cannot have more.
        Assert.Contains("3/3", game.Texts);
        Assert.Contains("Max", game.Texts);
    }

    /// <summary>An adventure point recharges in three minutes.</summary>
    [Fact]
    public void The_top_bar_shows_a_point_as_soon_as_it_has_recharged()
    {
        var timeUntilPoint = TimeSpan.FromSeconds(1);
        SetPoints(KQ_ResourceType.adv_point, count: 59, sinceLast: TimeSpan.FromMinutes(3) - timeUntilPoint);
        Show(KQ_MenuStyle.Inventory);
        Assert.Contains("59/60", game.Texts);

        game.Wait(2);

        Assert.Contains("60/60", game.Texts);
    }

    [Fact]
    public void A_top_bar_that_does_not_change_allocates_no_memory()
    {
        SetPoints(KQ_ResourceType.adv_point, count: 60);
        Show(KQ_MenuStyle.Inventory);

        Assert.Equal(0, game.BytesAllocatedInFrames());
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
    public void Closing_the_profile_does_nothing_while_none_is_open()
    {
        CountClosedProfiles();

        Bar.CloseUserInfo();
        Assert.Equal(0, ClosedProfiles);

        // With an open profile, the same call closes it.
        Show(KQ_MenuStyle.UserInfo);
        Bar.CloseUserInfo();
        Assert.Equal(1, ClosedProfiles);
    }

    [Fact]
    public void The_player_can_close_a_profile_with_a_button_in_the_top_bar()
    {
        CountClosedProfiles();
        Show(KQ_MenuStyle.UserInfo);

        game.Tap("profileClose");

        Assert.Equal(1, ClosedProfiles);
    }

    [Fact]
    public void Without_any_keys_the_list_of_modes_contains_only_modes_with_opening_hours()
    {
        // A new account has no keys, with which most modes are paid.
        OpenListOfModes();

        // These modes are listed anyway, so that players see when they open.
        Assert.Equal(["Trial of Valour", "Battlefield", "Plunder"], ListedModes);
    }

    [Fact]
    public void The_list_of_modes_shows_how_many_keys_the_player_has()
    {
        SetPoints(KQ_ResourceType.arena_key, count: 5);

        OpenListOfModes();

        Assert.Contains("Arena", ListedModes);
        Assert.Contains("5 / 5", game.Texts);
        Assert.Contains("Max", game.Texts);
    }

    [Fact]
    public void The_list_of_modes_shows_opening_times_of_open_and_closed_modes()
    {
        // The service has sent when the battlefield and the plunder open, in seconds since midnight.
        const int battlefieldOpens = 12 * 3600;
        const int plunderOpens = 21 * 3600;
        const int duration = 900;
        game.Screen.OnBattleSchedule(vStarts: [battlefieldOpens, plunderOpens], vDurations: [duration, duration]);

        // Now the battlefield has started, and the plunder is still closed.
        KQ_AccountCtrl.a_eBattleStatus = KQ_BattleStatusType.start;

        OpenListOfModes();

        // The times in the texts depend on the clock of the computer.
        Assert.Equal(2, game.Texts.Count(text => text.StartsWith("Open from ")));
    }

    [Fact]
    public void The_entrance_label_names_the_place_and_its_channel_for_three_seconds()
    {
        ShowEntranceLabel(channel: 7);
        Assert.True(game.Shows("You've entered Battlefield."));
        Assert.True(game.Shows("Channel 7"));

        game.Wait(3);
        Assert.Equal(0, game.OpenPopupCount);
    }

    [Fact]
    public void Buttons_behind_the_entrance_label_can_be_tapped()
    {
        ShowEntranceLabel(channel: 7);

        Assert.True(game.CanTap("back"));
    }

    /// <summary>Sets how many points of a currency the account has, and when it got the last one.</summary>
    private static void SetPoints(KQ_ResourceType type, int count, TimeSpan sinceLast = default)
    {
        var row = JsonNode.Object();
        KQ_JSONCtrl.Set(row, KQ_AccountCtrl.m_strResourceTypeKEY, (int)type);
        KQ_JSONCtrl.Set(row, KQ_AccountCtrl.m_strResourceCountKEY, count);
        KQ_JSONCtrl.Set(row, KQ_AccountCtrl.m_strResourceTimeKEY, Account.GetServerDateNow().Subtract(sinceLast));
        Account.OnAPI_RESOURCE_UPDATE(JsonNode.Array([row]));
    }

    private void CountClosedProfiles() => Bar.SetCharacterDetialInfoClose([game.CallbackNamed("closed")]);

    /// <summary>Opens the popup in which players choose a mode. It can list all modes up to the plunder.</summary>
    private void OpenListOfModes()
    {
        var list = game.Screen.AddPopup<KQ_ContentsMovePopupCtrl>(KQ_Constant.m_strContentsMovePopupUI)!;
        list.m_ePlaces = [.. Enum.GetValues<KQ_StageType>().Where(mode => mode <= KQ_StageType.plunder)];
        list.Activate();
        game.WaitForAnimations();
    }

    /// <summary>Shows the label that appears when the player enters the battlefield.</summary>
    private void ShowEntranceLabel(int channel)
    {
        game.Screen.AddPopup<KQ_EntranceCtrl>(KQ_Constant.m_strEntrancePopupUI)!
            .ResetLabel(KQ_StageType.battlefield, "text_key_ui_playlist_battlefield", channel);
        game.WaitForAnimations();
    }

    private void Show(KQ_MenuStyle style)
    {
        Bar.a_eMenuType = style;
        Bar.ResetMenuStyle();
        game.Step();
    }
}
