using static Orvane.Game.KQ_Constant;

namespace Orvane.Game.Tests;

public sealed class PopupOpeningTests : IDisposable
{
    private readonly ScreenClient client = new();

    public PopupOpeningTests() => TestTables.Load();

    private static List<string> Calls => Client.State<Asked>();

    private KQ_UIBase Screen => client.Screen;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(nameof(KQ_UIBase.OpenTotalRanking), m_strTotalRankingPopupUI, nameof(RankingProbe), 1, true, "all")]
    [InlineData(nameof(KQ_UIBase.OpenAttendPopup), m_strAttendPopupUI, nameof(MissionProbe), 1, true, "attend")]
    [InlineData(nameof(KQ_UIBase.OpenMissionPopup), m_strMissionPopupUI, nameof(MissionProbe), 2, true, "daily daily")]
    [InlineData(
        nameof(KQ_UIBase.OpenMissionArchivePopup),
        m_strMissionPopupUI,
        nameof(MissionProbe),
        2,
        true,
        "loop loop"
    )]
    [InlineData(nameof(KQ_UIBase.OpenRaidSelect), m_strRaidSelectPopupUI, nameof(RaidProbe), 1, false, "")]
    [InlineData(nameof(KQ_UIBase.OpenChattingCTRL), m_strChatPopupUI, nameof(ChatProbe), 1, true, "")]
    public void Opening_a_popup_twice_keeps_replaces_or_stacks_it_depending_on_its_kind(
        string opener,
        string path,
        string probe,
        int open,
        bool firstStays,
        string calls
    )
    {
        Give(path, probe);
        new Callback(Screen, opener).Run();
        var first = Screen.a_vPopupUIs!.Children.Single();
        new Callback(Screen, opener).Run();
        client.Step();

        Assert.Equal((open, firstStays, calls), (client.Popups, first.Exists(), string.Join(' ', Calls)));
    }

    [Theory]
    [InlineData(nameof(KQ_UIBase.OpenMercenaryExitMenu), m_strMercenaryExitMenuUI, false)]
    [InlineData(nameof(KQ_UIBase.OpenMercenaryRegisterMenu), m_strMercenaryRegisterMenuUI, false)]
    [InlineData(nameof(KQ_UIBase.OpenMercenaryResult), m_strMercenaryResultUI, false)]
    [InlineData(nameof(KQ_UIBase.OpenRaidSelect), m_strRaidSelectPopupUI, false)]
    [InlineData(nameof(KQ_UIBase.CreateChallengeLevelPopup), m_strChallengeLevelPopupUI, false)]
    [InlineData(nameof(KQ_UIBase.OpenArchivePopup), m_strArchivePopupUI, true)]
    [InlineData(nameof(KQ_UIBase.OpenChannelPopup), m_strChannelPopupUI, true)]
    [InlineData(nameof(KQ_UIBase.OpenChallengeMissionPopup), m_strChallengeMissionPopupUI, true)]
    [InlineData(nameof(KQ_UIBase.OpenMaterialsBoxPopup), m_strMaterialsBox, true)]
    [InlineData(nameof(KQ_UIBase.OpenEntranceCTRL), m_strEntrancePopupUI, true)]
    [InlineData(nameof(KQ_UIBase.OnLoadMailComplete), m_strLetterBoxPopupUI, true)]
    [InlineData(nameof(KQ_UIBase.BeginLevelupLabelUI), m_strLevelupNotice, true)]
    public void A_template_without_its_controller_is_destroyed_except_for_the_archive(
        string opener,
        string path,
        bool left
    )
    {
        Give(path, nameof(KQ_IndexCtrl));
        if (!left)
            client.ExpectError(path);
        new Callback(Screen, opener).Run();
        client.Step();
        Assert.Equal(left ? 1 : 0, client.Popups);
    }

    [Fact]
    public void A_missing_popup_template_opens_nothing_and_logs_an_error()
    {
        client.ExpectError("There is no template");
        Assets.OpenBundles.Single(bundle => bundle.Name == "ui").Unload(destroyLoaded: true);
        Screen.OpenOptionSettingMenu();
        Screen.OpenTotalRanking();
        Screen.OpenMissionPopup();
        Screen.OpenChannelPopup();
        Screen.OpenReceiveGoldCTRL(null);
        Screen.OpenAncientForcePopup(null);
        Screen.CreatePackagePopup([]);
        Screen.CreateBuffRoot(Screen.a_vRootUI);

        Assert.False(Screen.OnOpenSculptureExplanCTRL(null));
        Assert.Equal(0, client.Popups);
    }

    [Fact]
    public void Mission_popups_close_one_at_a_time_from_the_top()
    {
        Give(m_strMissionPopupUI, nameof(MissionProbe));
        Give(m_strAttendPopupUI, nameof(MissionProbe));
        Screen.OpenMissionPopup();
        Screen.OpenAttendPopup();
        Screen.OpenRewardInfoCTRL();
        var mission = (MissionProbe)Screen.a_vMissionCTRL!;
        mission.MayClose = false;
        KQ_ShiftItemMGR.a_inst.a_vCtrl = Screen.InitCtrl<ShiftProbe>();

        Assert.Equal(2, PopupsAfterClosing());
        Assert.Equal(["daily", "shift False"], Calls);
        KQ_ShiftItemMGR.a_inst.a_vCtrl = null;
        Assert.Equal(1, PopupsAfterClosing());
        Assert.Equal(1, PopupsAfterClosing());
        mission.MayClose = true;
        Assert.Equal(0, PopupsAfterClosing());

        int PopupsAfterClosing()
        {
            Screen.OnCloseAttendPopup();
            client.Step();
            return client.Popups;
        }
    }

    [Fact]
    public void Opening_chat_stops_the_minigame_and_closing_it_closes_its_message_boxes_first()
    {
        Give(m_strChatPopupUI, nameof(ChatProbe));
        Screen.a_vMiniGameCtrl = Screen.InitCtrl<MiniGameProbe>();
        Screen.OpenChattingCTRL();
        Screen.OpenChattingCTRL();
        Assert.Equal(["stop False", "stop False"], Calls);

        ((ChatProbe)Screen.a_vChattingCTRL!).Boxes = 1;
        Screen.CloseChattingCTRL();
        Assert.NotNull(Screen.a_vChattingCTRL);
        Screen.CloseChattingCTRL();
        Assert.Null(Screen.a_vChattingCTRL);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Chat_returns_with_the_menu_only_if_it_was_visible_before(bool shown)
    {
        Give(m_strChatPopupUI, nameof(ChatProbe));
        Screen.OpenChattingCTRL();
        var chat = Screen.a_vChattingCTRL!.Owner;
        chat.SetActive(shown);

        Screen.HideMenu(true);
        Assert.False(chat.Active);
        Screen.HideMenu(false);
        Assert.Equal(shown, chat.Active);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_gold_claim_popup_needs_an_open_mailbox_and_returns_to_it_without_a_mail(bool letters)
    {
        if (letters)
            Screen.OnLoadMailComplete();
        Screen.OpenReceiveGoldCTRL(null);
        client.Step();
        Assert.Equal(
            (letters ? 1 : 0, letters),
            (client.Popups, Screen.a_vLetterBoxCTRL.OrNull()?.Owner.Active == true)
        );
    }

    [Theory]
    [InlineData(1, true)]
    [InlineData(2, false)]
    [InlineData(3, false)]
    [InlineData(0, false)]
    public void Only_a_stone_bundle_replaces_the_open_stone_selector(int shopID, bool replaced)
    {
        Give(m_strUpgradeStoneSelectorPopupUI, nameof(StoneProbe));
        KQ_ShopMGR.a_inst.LoadShopData(
            AccountClient.Table("ID=0, GoodsType=36; ID=1, GoodsType=36, TabIndex=2; ID=2, GoodsType=39")
        );
        Screen.OpenUpgradeStoneSelector(1, null);
        var first = Screen.a_vUpgradeStoneSelectorCTRL;

        Assert.Equal(replaced, Screen.OpenUpgradeStoneSelector(shopID, null));
        client.Step();
        Assert.Equal((1, !replaced, "1 upgrade_stone"), (client.Popups, first.Exists(), Calls[^1]));
    }

    [Fact]
    public void An_open_sculpture_explanation_is_reused()
    {
        Give(m_strSculptureExplanPopupUI, nameof(SculptureProbe));
        Assert.True(Screen.OnOpenSculptureExplanCTRL(null) && Screen.OnOpenSculptureExplanCTRL(null));
        Assert.Equal((1, 2), (client.Popups, Calls.Count));
        Assert.Equal((true, false), (Screen.OnCloseSculptureExplanCTRL(), Screen.OnCloseSculptureExplanCTRL()));
    }

    [Fact]
    public void Popups_with_nothing_to_show_and_the_raid_tutorial_open_no_window()
    {
        Give(m_strMercenaryRegisterMenuUI, nameof(RegisterProbe));
        Give(m_strRaidSelectPopupUI, nameof(RaidProbe));
        KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Raid] = true;
        Screen.OpenMercenaryRegisterMenu();
        Screen.OpenRaidSelect();
        client.Step();
        Assert.Equal(0, client.Popups);
    }

    [Fact]
    public void Only_the_game_room_fills_the_channel_list_and_incomplete_rows_are_skipped()
    {
        Screen.OpenChannelPopup();
        var network = KQ_ResMGR.a_inst.a_vNetworkCtrl;
        var list = new CS_GAMEROOMLIST_ACK
        {
            lstGroup = [100003, 4, 5],
            lstTeam1 = [7, 30, 1],
            lstTeam2 = [254, 255],
            lstCanEnter = [true, false, true],
        };
        Screen.OnCS_GAMEROOMLIST_ACK(network.GetHost(GROUP_TYPE.CHAT_GUILD)!, list);
        client.Wait(0.3f);
        Assert.DoesNotContain(client.Texts, text => text.StartsWith("Channel "));

        Screen.OnCS_GAMEROOMLIST_ACK(network.GetHost(GROUP_TYPE.GAME_ROOM)!, list);
        Screen.OnCS_GAMEROOMLIST_ACK(network.GetHost(GROUP_TYPE.GAME_ROOM)!, list);
        client.Wait(0.3f);
        Assert.Equal(["Channel 3 (7:254)", "Channel 4 (30)"], client.Texts.Where(text => text.StartsWith("Channel ")));
    }

    [Theory]
    [InlineData(nameof(KQ_UIBase.OpenShopGear), KQ_ShopTabType.gear)]
    [InlineData(nameof(KQ_UIBase.OpenShopUpgradeStone), KQ_ShopTabType.upgrade_stone)]
    [InlineData(nameof(KQ_UIBase.OpenShopOdin), KQ_ShopTabType.jewel)]
    [InlineData(nameof(KQ_UIBase.OpenShopSuppress), KQ_ShopTabType.suppboost)]
    public void Each_shop_button_opens_the_shop_on_its_own_tab(string opener, KQ_ShopTabType tab)
    {
        ArriveAt("ui_scene_shop", () => new Callback(Screen, opener).Run());
        Assert.Equal(tab, KQ_ShopMGR.a_inst.a_eShopCallTabType);
    }

    [Theory]
    [InlineData(KQ_StageType.territory, "ui_scene_guild")]
    [InlineData(KQ_StageType.plunder, "ui_castle_town01")]
    public void Guild_stages_open_the_battle_tab_of_the_guild_screen(KQ_StageType type, string scene)
    {
        ArriveAt(scene, () => Screen.OpenGuildTerritory(type));
        Assert.Equal(KQ_GuildInnerFrameKind.Battle, KQ_GuildChartDataMgr.m_eShowInnerFrame);
    }

    [Fact]
    public void The_exit_countdown_leads_to_the_town() =>
        ArriveAt("ui_castle_town01", () => Screen.OnExitWaitingTown("text_key_ui_format_end_waitting"));

    private void Give(string path, string probe) =>
        client.AddLayouts((path, $"<object><{probe} /><KQ_GameObjCtrl /></object>"));

    private void ArriveAt(string scene, Action open)
    {
        client.AddLayouts(($"scenes/{scene}", """<scene base="plain"><KQ_UIBase /></scene>"""));
        open();
        client.WaitFor(() => Scenes.Current == scene, frames: 1200);
    }
}
