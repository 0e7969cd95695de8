using static Orvane.Game.KQ_Constant;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how a screen opens the popups of other features. Most tests replace the layout of a popup with one that has a
/// probe instead of the real controller. The probe notes its calls (see <see cref="Asked"/>).
/// </summary>
public sealed class PopupOpeningTests : IDisposable
{
    private const string Town = "ui_castle_town01";

    private readonly ScreenClient client = new();

    private static List<string> CallsOfNewController => Client.State<Asked>();

    private KQ_UIBase Screen => client.Screen;

    private SceneObject OpenPopup => Screen.a_vPopupUIs!.Children.Single();

    private IEnumerable<string> ShownChannels => client.Texts.Where(text => text.StartsWith("Channel "));

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_rankings_stay_open_if_they_are_opened_again()
    {
        ReplaceControllerOf(m_strTotalRankingPopupUI, nameof(RankingProbe));

        CheckThatASecondCallKeepsThePopup(Screen.OpenTotalRanking);

        // The popup was set up only once, with all rankings.
        Assert.Equal(["all"], CallsOfNewController);
    }

    [Fact]
    public void The_attendance_calendar_stays_open_if_it_is_opened_again()
    {
        ReplaceControllerOf(m_strAttendPopupUI, nameof(MissionProbe));

        CheckThatASecondCallKeepsThePopup(Screen.OpenAttendPopup);

        // The popup was set up only once.
        Assert.Equal(["attend"], CallsOfNewController);
    }

    [Fact]
    public void The_chat_stays_open_if_it_is_opened_again()
    {
        ReplaceControllerOf(m_strChatPopupUI, nameof(ChatProbe));

        CheckThatASecondCallKeepsThePopup(Screen.OpenChattingCTRL);
    }

    [Fact]
    public void A_second_window_with_missions_opens_above_the_first()
    {
        ReplaceControllerOf(m_strMissionPopupUI, nameof(MissionProbe));

        // The second window shows achievements, which repeat in a loop.
        Screen.OpenMissionPopup();
        Screen.OpenMissionArchivePopup();
        client.Step();

        Assert.Equal(2, client.Popups);
        Assert.Equal(["daily", "loop"], CallsOfNewController);
    }

    [Fact]
    public void The_choice_of_a_raid_is_opened_anew_each_time()
    {
        ReplaceControllerOf(m_strRaidSelectPopupUI, nameof(RaidProbe));

        Screen.OpenRaidSelect();
        var first = OpenPopup;
        Screen.OpenRaidSelect();
        client.Step();

        Assert.False(first.Exists());
        Assert.Equal(1, client.Popups);
    }

    [Theory]
    [InlineData(nameof(KQ_UIBase.OpenMercenaryExitMenu), m_strMercenaryExitMenuUI)]
    [InlineData(nameof(KQ_UIBase.OpenMercenaryRegisterMenu), m_strMercenaryRegisterMenuUI)]
    [InlineData(nameof(KQ_UIBase.OpenMercenaryResult), m_strMercenaryResultUI)]
    [InlineData(nameof(KQ_UIBase.OpenRaidSelect), m_strRaidSelectPopupUI)]
    [InlineData(nameof(KQ_UIBase.CreateChallengeLevelPopup), m_strChallengeLevelPopupUI)]
    public void A_popup_whose_layout_lacks_its_controller_does_not_open(string method, string layout)
    {
        // This component belongs to no popup.
        ReplaceControllerOf(layout, nameof(KQ_IndexCtrl));
        client.ExpectError(layout);

        CallScreen(method);

        Assert.Equal(0, client.Popups);
    }

    [Theory]
    [InlineData(nameof(KQ_UIBase.OpenArchivePopup), m_strArchivePopupUI)]
    [InlineData(nameof(KQ_UIBase.OpenChannelPopup), m_strChannelPopupUI)]
    [InlineData(nameof(KQ_UIBase.OpenChallengeMissionPopup), m_strChallengeMissionPopupUI)]
    [InlineData(nameof(KQ_UIBase.OpenMaterialsBoxPopup), m_strMaterialsBox)]
    [InlineData(nameof(KQ_UIBase.OpenEntranceCTRL), m_strEntrancePopupUI)]
    [InlineData(nameof(KQ_UIBase.OnLoadMailComplete), m_strLetterBoxPopupUI)]
    [InlineData(nameof(KQ_UIBase.BeginLevelupLabelUI), m_strLevelupNotice)]
    public void Some_popups_open_even_if_their_layout_lacks_the_controller(string method, string layout)
    {
        // This component belongs to no popup. Without its controller, the popup only shows what is in its layout.
        ReplaceControllerOf(layout, nameof(KQ_IndexCtrl));

        CallScreen(method);

        Assert.Equal(1, client.Popups);
    }

    [Fact]
    public void A_popup_without_a_layout_does_not_open_and_logs_an_error()
    {
        // All layouts of popups are in this bundle.
        client.ExpectError("There is no template");
        Assets.OpenBundles.Single(bundle => bundle.Name == "ui").Unload(destroyLoaded: true);

        // Each of these methods opens another popup.
        Screen.OpenOptionSettingMenu();
        Screen.OpenTotalRanking();
        Screen.OpenMissionPopup();
        Screen.OpenChannelPopup();
        Screen.OpenReceiveGoldCTRL(vRow: null);
        Screen.OpenAncientForcePopup(vLoader: null);
        Screen.CreatePackagePopup([]);
        Screen.CreateBuffRoot(Screen.a_vRootUI);
        Assert.False(Screen.OnOpenSculptureExplanCTRL(vDelegate: null));

        Assert.Equal(0, client.Popups);
    }

    [Fact]
    public void Closing_the_missions_closes_what_is_above_them_first()
    {
        ReplaceControllerOf(m_strMissionPopupUI, nameof(MissionProbe));
        // The window with the missions is open, and above it the explanation of a reward.
        Screen.OpenMissionPopup();
        Screen.OpenRewardInfoCTRL();
        Assert.Equal(2, client.Popups);

        // The game offers to equip a new item. That question closes itself, without equipping the item ("shift False").
        KQ_ShiftItemMGR.a_inst.a_vCtrl = Screen.InitCtrl<ShiftProbe>();
        CloseMissions();
        Assert.Equal(2, client.Popups);
        Assert.Equal(["daily", "shift False"], CallsOfNewController);
        KQ_ShiftItemMGR.a_inst.a_vCtrl = null;

        // This closes the explanation of a reward.
        CloseMissions();
        Assert.Equal(1, client.Popups);

        CloseMissions();
        Assert.Equal(0, client.Popups);
    }

    [Fact]
    public void The_missions_stay_open_as_long_as_they_refuse_to_close()
    {
        ReplaceControllerOf(m_strMissionPopupUI, nameof(MissionProbe));
        Screen.OpenMissionPopup();
        var missions = (MissionProbe)Screen.a_vMissionCTRL!;

        missions.MayClose = false;
        CloseMissions();
        Assert.Equal(1, client.Popups);

        missions.MayClose = true;
        CloseMissions();
        Assert.Equal(0, client.Popups);
    }

    [Fact]
    public void Opening_the_chat_stops_the_training_game()
    {
        ReplaceControllerOf(m_strChatPopupUI, nameof(ChatProbe));
        Screen.a_vMiniGameCtrl = Screen.InitCtrl<MiniGameProbe>();

        Screen.OpenChattingCTRL();

        // False means that the player can continue the game later.
        Assert.Equal(["stop False"], CallsOfNewController);
    }

    [Fact]
    public void Closing_the_chat_closes_its_message_boxes_first()
    {
        ReplaceControllerOf(m_strChatPopupUI, nameof(ChatProbe));
        Screen.OpenChattingCTRL();
        ((ChatProbe)Screen.a_vChattingCTRL!).Boxes = 1;

        // The chat has one message box. The first call closes that, and the second one the chat.
        Screen.CloseChattingCTRL();
        Assert.NotNull(Screen.a_vChattingCTRL);

        Screen.CloseChattingCTRL();
        Assert.Null(Screen.a_vChattingCTRL);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void When_the_menu_appears_again_the_chat_is_as_visible_as_before(bool isChatVisible)
    {
        ReplaceControllerOf(m_strChatPopupUI, nameof(ChatProbe));
        Screen.OpenChattingCTRL();
        var chat = Screen.a_vChattingCTRL!.Owner;
        chat.SetActive(isChatVisible);

        Screen.HideMenu(bHide: true);
        Assert.False(chat.Active);

        Screen.HideMenu(bHide: false);
        Assert.Equal(isChatVisible, chat.Active);
    }

    [Fact]
    public void Gold_from_another_player_can_only_be_claimed_from_the_mailbox()
    {
        // The mailbox is closed, so there is no mail to claim.
        Screen.OpenReceiveGoldCTRL(vRow: null);
        client.Step();

        Assert.Equal(0, client.Popups);
    }

    [Fact]
    public void The_mailbox_appears_again_if_there_is_no_mail_with_gold()
    {
        // The mailbox opens as soon as the mail is loaded.
        Screen.OnLoadMailComplete();

        // This should show a mail with gold, but there is none.
        Screen.OpenReceiveGoldCTRL(vRow: null);
        client.Step();

        Assert.Equal(1, client.Popups);
        Assert.True(Screen.a_vLetterBoxCTRL!.Owner.Active);
    }

    [Fact]
    public void Only_a_bundle_of_halcons_opens_the_choice_of_an_element_anew()
    {
        // Products of the shop. The player chooses the element of the halcons before buying the bundle.
        const int HalconBundle = 1;
        const int OtherProduct = 2;
        const int MissingProduct = 3;
        ReplaceControllerOf(m_strUpgradeStoneSelectorPopupUI, nameof(StoneProbe));
        KQ_ShopMGR.a_inst.LoadShopData(
            AccountClient.Table(
                $"ID={HalconBundle}, GoodsType={(int)KQ_ShopGoodsType.UpgradeStone_bundle}, TabIndex=2; "
                    + $"ID={OtherProduct}, GoodsType={(int)KQ_ShopGoodsType.tribute_choice}"
            )
        );
        Assert.True(Screen.OpenUpgradeStoneSelector(HalconBundle, vMission: null));
        Assert.Equal([$"{HalconBundle} upgrade_stone"], CallsOfNewController);
        var first = Screen.a_vUpgradeStoneSelectorCTRL;

        // These products have no element to choose, so the popup stays as it is.
        Assert.False(Screen.OpenUpgradeStoneSelector(OtherProduct, vMission: null));
        Assert.False(Screen.OpenUpgradeStoneSelector(MissingProduct, vMission: null));
        client.Step();
        Assert.True(first.Exists());

        // A bundle replaces the popup, even if it is the same bundle as before.
        Assert.True(Screen.OpenUpgradeStoneSelector(HalconBundle, vMission: null));
        client.Step();
        Assert.False(first.Exists());
        Assert.Equal(1, client.Popups);
    }

    [Fact]
    public void The_explanation_of_a_statue_changes_its_text_if_it_is_opened_for_another_one()
    {
        ReplaceControllerOf(m_strSculptureExplanPopupUI, nameof(SculptureProbe));

        // The second call is for another statue. It uses the same popup, which gets a new text.
        Assert.True(Screen.OnOpenSculptureExplanCTRL(vDelegate: null));
        Assert.True(Screen.OnOpenSculptureExplanCTRL(vDelegate: null));

        Assert.Equal(1, client.Popups);
        Assert.Equal(["explain", "explain"], CallsOfNewController);
    }

    [Fact]
    public void The_explanation_of_a_statue_can_be_closed_once()
    {
        ReplaceControllerOf(m_strSculptureExplanPopupUI, nameof(SculptureProbe));
        Screen.OnOpenSculptureExplanCTRL(vDelegate: null);

        Assert.True(Screen.OnCloseSculptureExplanCTRL());
        Assert.False(Screen.OnCloseSculptureExplanCTRL());
    }

    [Fact]
    public void The_menu_to_register_mercenaries_does_not_open_if_it_has_nothing_to_show()
    {
        // This probe answers that it has nothing to show.
        ReplaceControllerOf(m_strMercenaryRegisterMenuUI, nameof(RegisterProbe));

        CallScreen(nameof(Screen.OpenMercenaryRegisterMenu));

        Assert.Equal(0, client.Popups);
    }

    [Fact]
    public void The_tutorial_of_raids_comes_before_the_choice_of_a_raid()
    {
        ReplaceControllerOf(m_strRaidSelectPopupUI, nameof(RaidProbe));

        // The player still needs this tutorial.
        KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Raid] = true;

        CallScreen(nameof(Screen.OpenRaidSelect));

        // The choice has not opened.
        Assert.Equal(0, client.Popups);
    }

    [Fact]
    public void The_list_of_channels_shows_how_many_players_are_in_each_channel()
    {
        Screen.OpenChannelPopup();

        // The list arrives twice, but each channel appears once.
        ReceiveChannels(GROUP_TYPE.GAME_ROOM);
        ReceiveChannels(GROUP_TYPE.GAME_ROOM);

        // Channel 3 has two teams, and channel 4 only one. The entry of channel 5 is incomplete, so it is left out.
        Assert.Equal(["Channel 3 (7:254)", "Channel 4 (30)"], ShownChannels);
    }

    [Fact]
    public void The_rooms_of_a_chat_are_no_channels()
    {
        Screen.OpenChannelPopup();

        // This list comes from the chat of the guild.
        ReceiveChannels(GROUP_TYPE.CHAT_GUILD);

        Assert.Empty(ShownChannels);
    }

    [Theory]
    [InlineData(nameof(KQ_UIBase.OpenShopGear), KQ_ShopTabType.gear)]
    [InlineData(nameof(KQ_UIBase.OpenShopUpgradeStone), KQ_ShopTabType.upgrade_stone)]
    [InlineData(nameof(KQ_UIBase.OpenShopOdin), KQ_ShopTabType.jewel)]
    [InlineData(nameof(KQ_UIBase.OpenShopSuppress), KQ_ShopTabType.suppboost)]
    public void Each_shop_button_opens_the_shop_on_its_own_tab(string method, KQ_ShopTabType tab)
    {
        CheckThatThisLeadsTo("ui_scene_shop", () => CallScreen(method));

        Assert.Equal(tab, KQ_ShopMGR.a_inst.a_eShopCallTabType);
    }

    [Theory]
    [InlineData(KQ_StageType.territory, "ui_scene_guild")]
    [InlineData(KQ_StageType.plunder, Town)] // The player can open the guild screen there.
    public void After_a_fight_of_guilds_the_guild_screen_shows_its_page_for_fights_first(
        KQ_StageType mode,
        string scene
    )
    {
        CheckThatThisLeadsTo(scene, () => Screen.OpenGuildTerritory(mode));

        Assert.Equal(KQ_GuildInnerFrameKind.Battle, KQ_GuildChartDataMgr.m_eShowInnerFrame);
    }

    [Fact]
    public void The_exit_countdown_leads_to_the_town_when_it_runs_out() =>
        CheckThatThisLeadsTo(Town, () => Screen.OnExitWaitingTown("text_key_ui_format_end_waitting"));

    private void ReplaceControllerOf(string layout, string controller) =>
        client.AddLayouts((layout, $"<object><{controller} /><KQ_GameObjCtrl /></object>"));

    private void CallScreen(string method)
    {
        new Callback(Screen, method).Run();
        client.Step();
    }

    private void CloseMissions()
    {
        Screen.OnCloseAttendPopup();
        client.Step();
    }

    private void CheckThatASecondCallKeepsThePopup(Action open)
    {
        open();
        var first = OpenPopup;
        open();
        client.Step();

        Assert.True(first.Exists());
        Assert.Equal(1, client.Popups);
    }

    private void ReceiveChannels(GROUP_TYPE sender)
    {
        const byte NoSecondNumber = 255;
        var channels = new CS_GAMEROOMLIST_ACK
        {
            lstGroup = [100003, 4, 5],
            lstTeam1 = [7, 30, 1],
            lstTeam2 = [254, NoSecondNumber],
            lstCanEnter = [true, false, true],
        };
        Screen.OnCS_GAMEROOMLIST_ACK(KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(sender)!, channels);
        client.Wait(0.3f);
    }

    private void CheckThatThisLeadsTo(string scene, Action open)
    {
        client.AddLayouts(($"scenes/{scene}", """<scene base="plain"><KQ_UIBase /></scene>"""));
        open();
        client.WaitFor(() => Scenes.Current == scene, frames: 1200);
    }
}
