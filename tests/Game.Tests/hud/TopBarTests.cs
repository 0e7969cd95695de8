using static Orvane.Game.KQ_TopMenuCtrl;

namespace Orvane.Game.Tests;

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
    public void No_top_bar_style_has_overlapping_buttons_and_the_empty_style_shows_nothing()
    {
        Assert.True(game.CanTap("back"));
        foreach (var style in Enum.GetValues<KQ_MenuStyle>())
        {
            Show(style);
            Assert.All(Bar.Owner.FindAll<Button>(), button => game.Tap(Silenced(button)));
        }

        Assert.Empty(game.Texts);
        Assert.Empty(Bar.Owner.FindAll<Button>());
    }

    [Theory]
    [InlineData(999_999, "999,999")]
    [InlineData(1_234_567, "1,234K")]
    [InlineData(2_147_483_647, "2,147M")]
    public void Gold_amounts_are_shortened_from_one_million(long gold, string shown)
    {
        Account.a_lGold = gold;
        Show(KQ_MenuStyle.Shop);
        Assert.Equal(shown, game.TextOf("gold"));
    }

    [Theory]
    [InlineData("gold", "Gold\nPays for levelling up gear and skills.")]
    [InlineData("life", "Adventure Points\nUsed to enter stages. They recharge over time.")]
    public void Currency_tooltips_name_the_currency_and_its_use(string box, string said)
    {
        Show(KQ_MenuStyle.Skill);
        game.Hover($"{box}/value");
        game.Wait(1);
        Assert.Contains(said, game.Texts);
    }

    [Theory]
    [InlineData(KQ_MenuStyle.Skill, KQ_ResourceType.adv_point, 60, 0, "60/60", "Max")]
    [InlineData(KQ_MenuStyle.ArenaPrepare, KQ_ResourceType.arena_key, 4, 29, "4/5", "59:30")]
    [InlineData(KQ_MenuStyle.KayaPrepare, KQ_ResourceType.kaya_key, 1, 390 * 60, "1/3", "1h")]
    [InlineData(KQ_MenuStyle.Skill, KQ_ResourceType.adv_point, 7, -500, "7/60", "03:00")]
    [InlineData(KQ_MenuStyle.Guild, KQ_ResourceType.Plunder_key, 2, 9 * 3600, "3/3", "Max")]
    public void Recharging_currencies_show_the_time_until_the_next_point(
        KQ_MenuStyle style,
        KQ_ResourceType type,
        int held,
        int secondsAgo,
        string count,
        string time
    )
    {
        Show(style);
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;
        Hold(type, held, secondsAgo);
        game.Step();

        Assert.Subset(game.Texts.ToHashSet(), new HashSet<string> { count, time });
        Assert.False(Bar.GetActiveOBJ(KQ_MenuObjects.TerritoryKey)!.Active);
    }

    [Fact]
    public void The_top_bar_updates_when_a_point_recharges_and_a_full_bar_allocates_nothing()
    {
        Hold(KQ_ResourceType.adv_point, 59, 179);
        Show(KQ_MenuStyle.Inventory);
        game.WaitForText("60/60");

        Assert.Equal(0, game.BytesOfFrames());
    }

    [Fact]
    public void The_shortcut_of_the_open_screen_is_disabled_and_closing_a_profile_runs_its_callback()
    {
        Show(KQ_MenuStyle.Skill);
        Bar.SwitchShortCutButton(KQ_CurrnetSceneMark.Skill);
        Assert.Equal((false, true), (game.CanTap("skills"), game.CanTap("items")));

        Bar.SetCharacterDetialInfoClose([game.Note("closed")]);
        Bar.CloseUserInfo();
        Show(KQ_MenuStyle.UserInfo);
        Bar.CloseUserInfo();
        game.Tap("profileClose");
        Assert.Equal(["closed", "closed"], game.Ran);
    }

    [Fact]
    public void The_mode_list_omits_modes_without_keys_and_shows_when_closed_ones_open()
    {
        Hold(KQ_ResourceType.arena_key, 5, 0);
        game.Screen.OnBattleSchedule([18000, 75600], [900, 900]);
        KQ_AccountCtrl.a_eBattleStatus = KQ_BattleStatusType.start;
        var list = game.Screen.AddPopup<KQ_ContentsMovePopupCtrl>(KQ_Constant.m_strContentsMovePopupUI)!;
        list.m_ePlaces = Enum.GetValues<KQ_StageType>()[..((int)KQ_StageType.plunder + 1)];
        list.Activate();
        game.Settle();

        Assert.Equal(4, game.Screen.Owner.FindAll<KQ_ContentsMoveItemCtrl>().Count());
        Assert.True(game.Shows("Arena") && game.Shows("5 / 5") && game.Shows("Max"));
        Assert.True(game.Hides("text_key_ui_day_dungeon"));
        Assert.Equal(1, game.Texts.Count(text => text.StartsWith("Opens ")));
    }

    [Fact]
    public void The_entrance_label_shows_the_channel_ignores_touches_and_disappears()
    {
        game.Screen.AddPopup<KQ_EntranceCtrl>(KQ_Constant.m_strEntrancePopupUI)!
            .ResetLabel(KQ_StageType.battlefield, "text_key_ui_playlist_battlefield", 7);
        game.Settle();
        Assert.True(game.Shows("Channel 7") && game.Shows("You've entered Battlefield.") && game.CanTap("back"));

        game.Wait(3);
        Assert.Equal(0, game.Popups);
    }

    private static SceneObject Silenced(Button button)
    {
        button.Clicked.Clear();
        return button.Owner;
    }

    private static void Hold(KQ_ResourceType type, int count, int secondsAgo)
    {
        var row = JsonNode.Object();
        KQ_JSONCtrl.Set(row, KQ_AccountCtrl.m_strResourceTypeKEY, (int)type);
        KQ_JSONCtrl.Set(row, KQ_AccountCtrl.m_strResourceCountKEY, count);
        KQ_JSONCtrl.Set(row, KQ_AccountCtrl.m_strResourceTimeKEY, Account.GetServerDateNow().AddSeconds(-secondsAgo));
        var table = JsonNode.Array();
        table.Add(row);
        Account.OnAPI_RESOURCE_UPDATE(table);
    }

    private void Show(KQ_MenuStyle style)
    {
        Bar.a_eMenuType = style;
        Bar.ResetMenuStyle();
        game.Step();
    }
}
