using static Orvane.Game.KQ_Constant;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how a screen opens the popups of other features. Most tests replace the layout of a popup with one that has a
/// fake controller. It does nothing but note its calls (see <see cref="FakePopupCalls"/>).
/// </summary>
public sealed class PopupOpeningTests : IDisposable
{
    private const string Town = "ui_castle_town01";

    // Products of the shop. The last one does not exist there.
    private const int HalconBundle = 1;
    private const int OtherProduct = 2;
    private const int MissingProduct = 3;

    // Stands for the number of players if a channel has only one team.
    private const int NoSecondTeam = 255;

    private readonly ScreenClient client = new();

    private static List<string> CallsOfFakes => Client.State<FakePopupCalls>();

    private static CS_GAMEROOMLIST_ACK Channel3With7Players =>
        new()
        {
            lstGroup = [3],
            lstTeam1 = [7],
            lstTeam2 = [NoSecondTeam],
            lstCanEnter = [true],
        };

    private KQ_UIBase Screen => client.Screen;

    private SceneObject OpenPopup => Screen.a_vPopupUIs!.Children.Single();

    private IEnumerable<string> ShownChannels => client.Texts.Where(text => text.StartsWith("Channel "));

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_rankings_stay_open_if_they_are_opened_again()
    {
        UseFakeController<FakeRankings>(m_strTotalRankingPopupUI);

        Screen.OpenTotalRanking();
        Screen.OpenTotalRanking();
        client.Step();

        // The second call did nothing.
        Assert.Equal(1, client.OpenPopupCount);
        Assert.Equal(["show all rankings"], CallsOfFakes);
    }

    [Fact]
    public void The_attendance_calendar_stays_open_if_it_is_opened_again()
    {
        UseFakeController<FakeMissions>(m_strAttendPopupUI);

        Screen.OpenAttendPopup();
        Screen.OpenAttendPopup();
        client.Step();

        // The second call did nothing.
        Assert.Equal(1, client.OpenPopupCount);
        Assert.Equal(["show attendance"], CallsOfFakes);
    }

    [Fact]
    public void The_chat_stays_open_if_it_is_opened_again()
    {
        UseFakeController<FakeChat>(m_strChatPopupUI);

        Screen.OpenChattingCTRL();
        Screen.OpenChattingCTRL();
        client.Step();

        // The second call did nothing.
        Assert.Equal(1, client.OpenPopupCount);
        Assert.Equal(["open chat"], CallsOfFakes);
    }

    [Fact]
    public void The_achievements_open_above_the_daily_missions()
    {
        UseFakeController<FakeMissions>(m_strMissionPopupUI);

        Screen.OpenMissionPopup();
        Screen.OpenMissionArchivePopup();
        client.Step();

        // Achievements are missions that repeat in a loop.
        Assert.Equal(["show daily missions", "show loop missions"], CallsOfFakes);
        Assert.Equal(2, client.OpenPopupCount);
    }

    [Fact]
    public void Opening_the_choice_of_a_raid_again_replaces_the_popup()
    {
        UseFakeController<FakeRaidChoice>(m_strRaidSelectPopupUI);
        Screen.OpenRaidSelect();
        var first = OpenPopup;

        Screen.OpenRaidSelect();
        client.Step();

        Assert.False(first.Exists());
        Assert.Equal(1, client.OpenPopupCount);
    }

    [Theory]
    [InlineData(nameof(KQ_UIBase.OpenMercenaryExitMenu), m_strMercenaryExitMenuUI)]
    [InlineData(nameof(KQ_UIBase.OpenMercenaryRegisterMenu), m_strMercenaryRegisterMenuUI)]
    [InlineData(nameof(KQ_UIBase.OpenMercenaryResult), m_strMercenaryResultUI)]
    [InlineData(nameof(KQ_UIBase.OpenRaidSelect), m_strRaidSelectPopupUI)]
    [InlineData(nameof(KQ_UIBase.CreateChallengeLevelPopup), m_strChallengeLevelPopupUI)]
    public void A_popup_whose_layout_lacks_its_controller_does_not_open(string method, string layout)
    {
        RemoveControllerFrom(layout);

        // The game logs an error with the name of the layout.
        client.ExpectError(layout);
        CallScreen(method);

        Assert.Equal(0, client.OpenPopupCount);
    }

    /// <summary>These popups can still show what is in their layout, but nothing fills them.</summary>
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
        RemoveControllerFrom(layout);

        CallScreen(method);

        Assert.Equal(1, client.OpenPopupCount);
    }

    [Fact]
    public void Popups_without_a_layout_do_not_open_and_log_an_error()
    {
        // Remove the bundle that contains the layouts of all popups.
        Assets.OpenBundles.Single(bundle => bundle.Name == "ui").Unload(destroyLoaded: true);
        client.ExpectError("There is no template");

        // Try to open several popups.
        Screen.OpenOptionSettingMenu();
        Screen.OpenTotalRanking();
        Screen.OpenMissionPopup();
        Screen.OpenChannelPopup();
        Screen.OpenReceiveGoldCTRL(vRow: null);
        Screen.OpenAncientForcePopup(vLoader: null);
        Screen.CreatePackagePopup([]);
        Screen.CreateBuffRoot(Screen.a_vRootUI);
        bool isStatuePopupOpen = Screen.OnOpenSculptureExplanCTRL(vDelegate: null);

        Assert.False(isStatuePopupOpen);
        Assert.Equal(0, client.OpenPopupCount);
    }

    [Fact]
    public void Closing_the_missions_first_closes_the_explanation_of_a_reward_above_them()
    {
        UseFakeController<FakeMissions>(m_strMissionPopupUI);
        Screen.OpenMissionPopup();
        Screen.OpenRewardInfoCTRL();
        Assert.Equal(2, client.OpenPopupCount);

        CloseMissions();
        Assert.Equal(1, client.OpenPopupCount);
        Assert.NotNull(Screen.a_vMissionCTRL);

        CloseMissions();
        Assert.Equal(0, client.OpenPopupCount);
    }

    /// <summary>The game offers players to equip new items. This offer is above all popups.</summary>
    [Fact]
    public void Closing_the_missions_first_declines_the_offer_to_equip_a_new_item()
    {
        UseFakeController<FakeMissions>(m_strMissionPopupUI);
        Screen.OpenMissionPopup();
        Screen.OpenRewardInfoCTRL();
        KQ_ShiftItemMGR.a_inst.a_vCtrl = Screen.InitCtrl<FakeGearOffer>();

        CloseMissions();

        // The missions and the explanation of a reward are still open.
        Assert.Equal(["show daily missions", "decline new item"], CallsOfFakes);
        Assert.Equal(2, client.OpenPopupCount);
    }

    /// <summary>They refuse while the player is getting a reward.</summary>
    [Fact]
    public void The_missions_stay_open_as_long_as_they_refuse_to_close()
    {
        UseFakeController<FakeMissions>(m_strMissionPopupUI);
        Screen.OpenMissionPopup();
        var missions = (FakeMissions)Screen.a_vMissionCTRL!;

        missions.MayClose = false;
        CloseMissions();
        Assert.Equal(1, client.OpenPopupCount);

        missions.MayClose = true;
        CloseMissions();
        Assert.Equal(0, client.OpenPopupCount);
    }

    [Fact]
    public void Opening_the_chat_pauses_the_training_game()
    {
        UseFakeController<FakeChat>(m_strChatPopupUI);
        Screen.a_vMiniGameCtrl = Screen.InitCtrl<FakeTrainingGame>();

        Screen.OpenChattingCTRL();

        Assert.Equal(["pause training", "open chat"], CallsOfFakes);
    }

    [Fact]
    public void Closing_the_chat_first_closes_a_panel_that_is_open_in_it()
    {
        UseFakeController<FakeChat>(m_strChatPopupUI);
        Screen.OpenChattingCTRL();
        var chat = (FakeChat)Screen.a_vChattingCTRL!;
        chat.OpenPanels = 1;

        Screen.CloseChattingCTRL();
        Assert.Equal(0, chat.OpenPanels);
        Assert.NotNull(Screen.a_vChattingCTRL);

        Screen.CloseChattingCTRL();
        Assert.Null(Screen.a_vChattingCTRL);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void When_the_menu_appears_again_the_chat_is_as_visible_as_before(bool isChatVisible)
    {
        UseFakeController<FakeChat>(m_strChatPopupUI);
        Screen.OpenChattingCTRL();
        var chat = Screen.a_vChattingCTRL!.Owner;
        chat.SetActive(isChatVisible);

        Screen.HideMenu(bHide: true);
        Assert.False(chat.Active);

        Screen.HideMenu(bHide: false);
        Assert.Equal(isChatVisible, chat.Active);
    }

    /// <summary>Gold from another player arrives as mail. The mailbox opens a popup to accept it.</summary>
    [Fact]
    public void The_popup_to_accept_gold_does_not_open_without_the_mailbox()
    {
        Screen.OpenReceiveGoldCTRL(vRow: null);
        client.Step();

        Assert.Equal(0, client.OpenPopupCount);
    }

    /// <summary>The mailbox is hidden while the player decides whether to accept gold from another player.</summary>
    [Fact]
    public void The_mailbox_appears_again_if_there_is_no_gold_to_accept()
    {
        // This opens the mailbox.
        Screen.OnLoadMailComplete();

        // The popup to accept gold closes at once, because it gets no mail.
        Screen.OpenReceiveGoldCTRL(vRow: null);
        client.Step();

        Assert.Equal(1, client.OpenPopupCount);
        Assert.True(Screen.a_vLetterBoxCTRL!.Owner.Active);
    }

    [Fact]
    public void Players_choose_an_element_when_they_buy_a_bundle_of_halcons()
    {
        UseFakeController<FakeElementChoice>(m_strUpgradeStoneSelectorPopupUI);
        FillShop();

        bool isOpen = Screen.OpenUpgradeStoneSelector(HalconBundle, vMission: null);

        Assert.True(isOpen);
        Assert.Equal([$"show product {HalconBundle} of tab upgrade_stone"], CallsOfFakes);
    }

    [Theory]
    [InlineData(OtherProduct)]
    [InlineData(MissingProduct)]
    public void A_product_without_elements_leaves_the_open_choice_of_an_element_as_it_is(int product)
    {
        UseFakeController<FakeElementChoice>(m_strUpgradeStoneSelectorPopupUI);
        FillShop();
        Screen.OpenUpgradeStoneSelector(HalconBundle, vMission: null);
        var choice = OpenPopup;

        bool isOpenForProduct = Screen.OpenUpgradeStoneSelector(product, vMission: null);
        client.Step();

        Assert.False(isOpenForProduct);
        Assert.True(choice.Exists());
    }

    [Fact]
    public void Opening_the_choice_of_an_element_again_replaces_the_popup()
    {
        UseFakeController<FakeElementChoice>(m_strUpgradeStoneSelectorPopupUI);
        FillShop();
        Screen.OpenUpgradeStoneSelector(HalconBundle, vMission: null);
        var first = OpenPopup;

        bool isOpen = Screen.OpenUpgradeStoneSelector(HalconBundle, vMission: null);
        client.Step();

        Assert.True(isOpen);
        Assert.False(first.Exists());
        Assert.Equal(1, client.OpenPopupCount);
    }

    /// <summary>A statue in the town shows the champion. A click on it opens a popup about them.</summary>
    [Fact]
    public void Another_click_on_the_statue_updates_the_popup_about_the_champion()
    {
        UseFakeController<FakeStatuePopup>(m_strSculptureExplanPopupUI);

        bool isOpenAfterFirstClick = Screen.OnOpenSculptureExplanCTRL(vDelegate: null);
        bool isOpenAfterSecondClick = Screen.OnOpenSculptureExplanCTRL(vDelegate: null);

        Assert.True(isOpenAfterFirstClick);
        Assert.True(isOpenAfterSecondClick);
        Assert.Equal(1, client.OpenPopupCount);
        Assert.Equal(["show champion", "show champion"], CallsOfFakes);
    }

    [Fact]
    public void Closing_the_popup_about_the_champion_tells_whether_it_was_open()
    {
        UseFakeController<FakeStatuePopup>(m_strSculptureExplanPopupUI);
        Screen.OnOpenSculptureExplanCTRL(vDelegate: null);

        bool wasOpen = Screen.OnCloseSculptureExplanCTRL();
        Assert.True(wasOpen);

        wasOpen = Screen.OnCloseSculptureExplanCTRL();
        Assert.False(wasOpen);
    }

    [Fact]
    public void The_menu_to_register_mercenaries_does_not_open_if_its_layout_is_incomplete()
    {
        UseFakeController<IncompleteRegisterMenu>(m_strMercenaryRegisterMenuUI);

        CallScreen(nameof(Screen.OpenMercenaryRegisterMenu));

        Assert.Equal(0, client.OpenPopupCount);
    }

    /// <summary>The tutorial shows one kind of raid, so the player has nothing to choose yet.</summary>
    [Fact]
    public void The_choice_of_a_raid_does_not_open_before_the_tutorial_of_raids()
    {
        UseFakeController<FakeRaidChoice>(m_strRaidSelectPopupUI);
        bool[] requiredTutorials = KQ_TutorialMGR.a_inst.a_vCanEXEC;
        requiredTutorials[(int)KQ_TutorialTYPE.Raid] = true;

        CallScreen(nameof(Screen.OpenRaidSelect));

        Assert.Equal(0, client.OpenPopupCount);
    }

    /// <summary>The last five digits of its id are the number of a channel. Some channels have two teams.</summary>
    [Fact]
    public void The_list_of_channels_shows_how_many_players_are_in_each_channel()
    {
        Screen.OpenChannelPopup();

        ReceiveChannels(
            new CS_GAMEROOMLIST_ACK
            {
                lstGroup = [100003, 4],
                lstTeam1 = [7, 30],
                lstTeam2 = [254, NoSecondTeam],
                lstCanEnter = [true, false],
            }
        );

        Assert.Equal(["Channel 3 (7:254)", "Channel 4 (30)"], ShownChannels);
    }

    [Fact]
    public void A_new_list_of_channels_replaces_the_previous_one()
    {
        Screen.OpenChannelPopup();

        ReceiveChannels(Channel3With7Players);
        ReceiveChannels(Channel3With7Players);

        Assert.Equal(["Channel 3 (7)"], ShownChannels);
    }

    [Fact]
    public void A_channel_is_not_listed_if_a_part_of_its_data_is_missing()
    {
        Screen.OpenChannelPopup();

        // The service sends no number of players for the second team of channel 5.
        var channels = Channel3With7Players;
        channels.lstGroup.Add(5);
        channels.lstTeam1.Add(1);
        channels.lstCanEnter.Add(true);
        ReceiveChannels(channels);

        Assert.Equal(["Channel 3 (7)"], ShownChannels);
    }

    [Fact]
    public void The_rooms_of_a_chat_are_no_channels()
    {
        Screen.OpenChannelPopup();

        ReceiveChannels(Channel3With7Players, sender: GROUP_TYPE.CHAT_GUILD);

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

    /// <summary>A plunder leads to the town first, where the player can open the guild screen.</summary>
    [Theory]
    [InlineData(KQ_StageType.territory, "ui_scene_guild")]
    [InlineData(KQ_StageType.plunder, Town)]
    public void After_a_fight_of_guilds_the_guild_screen_shows_its_page_for_fights_first(
        KQ_StageType mode,
        string nextScene
    )
    {
        CheckThatThisLeadsTo(nextScene, () => Screen.OpenGuildTerritory(mode));

        Assert.Equal(KQ_GuildInnerFrameKind.Battle, KQ_GuildChartDataMgr.m_eShowInnerFrame);
    }

    [Fact]
    public void The_exit_countdown_leads_to_the_town_when_it_runs_out() =>
        CheckThatThisLeadsTo(Town, () => Screen.OnExitWaitingTown("text_key_ui_format_end_waitting"));

    /// <summary>Replaces the controller of a popup with one that only notes its calls.</summary>
    private void UseFakeController<T>(string layout)
        where T : Component => client.AddLayouts((layout, $"<object><{typeof(T).Name} /><KQ_GameObjCtrl /></object>"));

    private void RemoveControllerFrom(string layout) =>
        client.AddLayouts((layout, "<object><KQ_GameObjCtrl /></object>"));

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

    private static void FillShop()
    {
        KQ_ShopMGR.a_inst.LoadShopData(
            AccountClient.Table(
                $"ID={HalconBundle}, GoodsType={(int)KQ_ShopGoodsType.UpgradeStone_bundle}, TabIndex=2; "
                    + $"ID={OtherProduct}, GoodsType={(int)KQ_ShopGoodsType.tribute_choice}"
            )
        );
    }

    private void ReceiveChannels(CS_GAMEROOMLIST_ACK channels, GROUP_TYPE sender = GROUP_TYPE.GAME_ROOM)
    {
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
