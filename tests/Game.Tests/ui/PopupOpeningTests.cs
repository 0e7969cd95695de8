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

        Assert.Equal(1, client.OpenPopupCount);
        Assert.Equal(["open chat"], CallsOfFakes);
    }

    [Fact]
    public void Opening_the_achievements_does_not_close_the_daily_missions()
    {
        UseFakeController<FakeMissions>(m_strMissionPopupUI);

        Screen.OpenMissionPopup();
        Screen.OpenMissionArchivePopup();
        client.Step();

        // Achievements are missions of the type "loop".
        Assert.Equal(["show daily missions", "show loop missions"], CallsOfFakes);
        Assert.Equal(2, client.OpenPopupCount);
    }

    [Fact]
    public void If_the_popup_to_choose_a_raid_is_opened_again_the_new_one_replaces_it()
    {
        UseFakeController<FakeRaidChoice>(m_strRaidSelectPopupUI);
        Screen.OpenRaidSelect();
        var first = OpenPopup;

        Screen.OpenRaidSelect();
        client.Step();

        Assert.False(first.Exists());
        Assert.Equal(1, client.OpenPopupCount);
    }

    /// <summary>The controller is the component that fills a popup. These popups would be useless without it.</summary>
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

    /// <summary>
    /// The controller is the component that fills a popup. Without it, these popups still show their fixed parts.
    /// </summary>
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

        // Try to open several popups. Their arguments do not matter.
        Screen.OpenOptionSettingMenu();
        Screen.OpenTotalRanking();
        Screen.OpenMissionPopup();
        Screen.OpenChannelPopup();
        Screen.OpenReceiveGoldCTRL(vRow: null);
        Screen.OpenAncientForcePopup(vLoader: null);
        Screen.CreatePackagePopup([]);
        Screen.CreateBuffRoot(Screen.a_vRootUI);

        // This method also returns whether its popup is open.
        bool isStatuePopupOpen = Screen.OnOpenSculptureExplanCTRL(vDelegate: null);

        Assert.False(isStatuePopupOpen);
        Assert.Equal(0, client.OpenPopupCount);
    }

    [Fact]
    public void An_explanation_that_covers_the_missions_closes_before_them()
    {
        UseFakeController<FakeMissions>(m_strMissionPopupUI);
        Screen.OpenMissionPopup();
        Screen.OpenRewardInfoCTRL();
        Assert.Equal(2, client.OpenPopupCount);

        // The first attempt closes only the explanation, so that the player sees the missions again.
        CloseMissions();
        Assert.Equal(1, client.OpenPopupCount);
        Assert.NotNull(Screen.a_vMissionCTRL);

        CloseMissions();
        Assert.Equal(0, client.OpenPopupCount);
    }

    /// <summary>The game offers to equip a new item that is better. This offer is above all popups.</summary>
    [Fact]
    public void An_attempt_to_close_the_missions_only_declines_the_offer_to_equip_a_new_item()
    {
        UseFakeController<FakeMissions>(m_strMissionPopupUI);
        Screen.OpenMissionPopup();

        // In front of the missions are the explanation of a reward and the offer.
        Screen.OpenRewardInfoCTRL();
        KQ_ShiftItemMGR.a_inst.a_vCtrl = Screen.InitCtrl<FakeGearOffer>();

        CloseMissions();

        // The missions and the explanation of a reward are still open.
        Assert.Equal(["show daily missions", "decline new item"], CallsOfFakes);
        Assert.Equal(2, client.OpenPopupCount);
    }

    /// <summary>While the player is getting a reward, the window with the missions refuses to close.</summary>
    [Fact]
    public void The_window_with_the_missions_stays_open_as_long_as_it_refuses_to_close()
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
    public void The_first_attempt_to_close_the_chat_closes_only_the_panel_that_is_open_in_it()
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

        // The chat belongs to the menu, so it is hidden, too.
        Screen.HideMenu(bHide: true);
        Assert.False(chat.Active);

        Screen.HideMenu(bHide: false);
        Assert.Equal(isChatVisible, chat.Active);
    }

    /// <summary>Gold from another player arrives as mail. The mailbox opens a popup to accept it.</summary>
    [Fact]
    public void The_popup_to_accept_gold_does_not_open_without_the_mailbox()
    {
        // The mailbox is closed, so there is no row with a mail either.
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

    /// <summary>Players upgrade their gear with halcons. There is a kind for each element.</summary>
    [Fact]
    public void Players_choose_an_element_when_they_buy_a_bundle_of_halcons()
    {
        UseFakeController<FakeElementChoice>(m_strUpgradeStoneSelectorPopupUI);
        FillShop();

        bool isOpen = Screen.OpenUpgradeStoneSelector(HalconBundle, vMission: null);

        // The popup gets the product, whose elements it shows.
        Assert.True(isOpen);
        Assert.Equal([$"show product {HalconBundle} of tab upgrade_stone"], CallsOfFakes);
    }

    /// <summary>Players upgrade their gear with halcons, and choose the element when they buy them.</summary>
    [Theory]
    [InlineData(OtherProduct)]
    [InlineData(MissingProduct)] // The shop does not sell this.
    public void A_product_without_elements_neither_opens_nor_closes_the_popup_to_choose_an_element(int product)
    {
        UseFakeController<FakeElementChoice>(m_strUpgradeStoneSelectorPopupUI);
        FillShop();

        // The player is choosing the element of halcons.
        Screen.OpenUpgradeStoneSelector(HalconBundle, vMission: null);
        var popup = OpenPopup;

        bool isOpenForProduct = Screen.OpenUpgradeStoneSelector(product, vMission: null);
        client.Step();

        Assert.False(isOpenForProduct);
        Assert.True(popup.Exists());
    }

    [Fact]
    public void If_the_popup_to_choose_an_element_is_opened_again_the_new_one_replaces_it()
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

        // The second click has filled the same popup again.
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
        // The controller of this menu reports that parts of the layout are missing.
        UseFakeController<IncompleteRegisterMenu>(m_strMercenaryRegisterMenuUI);

        CallScreen(nameof(Screen.OpenMercenaryRegisterMenu));

        Assert.Equal(0, client.OpenPopupCount);
    }

    /// <summary>The tutorial shows one kind of raid, so the player has nothing to choose yet.</summary>
    [Fact]
    public void The_popup_to_choose_a_raid_does_not_open_before_the_tutorial_of_raids()
    {
        UseFakeController<FakeRaidChoice>(m_strRaidSelectPopupUI);

        // The player has not seen this tutorial yet.
        bool[] isTutorialDue = KQ_TutorialMGR.a_inst.a_vCanEXEC;
        isTutorialDue[(int)KQ_TutorialTYPE.Raid] = true;

        CallScreen(nameof(Screen.OpenRaidSelect));

        Assert.Equal(0, client.OpenPopupCount);
    }

    /// <summary>The last five digits of a channel's id are its number. Some channels have two teams.</summary>
    [Fact]
    public void The_list_of_channels_shows_how_many_players_are_in_each_channel()
    {
        Screen.OpenChannelPopup();

        ReceiveChannels(
            new CS_GAMEROOMLIST_ACK
            {
                lstGroup = [100003, 4], // Channel 3 and channel 4.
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
    public void The_list_of_channels_does_not_show_the_rooms_of_a_chat()
    {
        Screen.OpenChannelPopup();

        ReceiveChannels(Channel3With7Players, sender: GROUP_TYPE.CHAT_GUILD);

        Assert.Empty(ShownChannels);
    }

    [Theory]
    [InlineData(nameof(KQ_UIBase.OpenShopGear), KQ_ShopTabType.gear)]
    [InlineData(nameof(KQ_UIBase.OpenShopUpgradeStone), KQ_ShopTabType.upgrade_stone)]
    [InlineData(nameof(KQ_UIBase.OpenShopOdin), KQ_ShopTabType.jewel)]
    [InlineData(nameof(KQ_UIBase.OpenShopSuppress), KQ_ShopTabType.advpoint)]
    public void Each_shop_button_opens_the_shop_on_its_own_tab(string method, KQ_ShopTabType tab)
    {
        CheckThatThisLeadsTo("ui_scene_shop", () => CallScreen(method));

        Assert.Equal(tab, KQ_ShopMGR.a_inst.a_eShopCallTabType);
    }

    /// <summary>
    /// After a fight for territory, the guild screen opens at once. After a plunder, players return to the town, and
    /// can open it there.
    /// </summary>
    [Theory]
    [InlineData(KQ_StageType.territory, "ui_scene_guild")]
    [InlineData(KQ_StageType.plunder, Town)]
    public void When_the_guild_screen_opens_after_a_fight_of_guilds_it_shows_its_page_for_fights(
        KQ_StageType mode,
        string nextScene
    )
    {
        // The game calls this method when the player leaves the fight.
        CheckThatThisLeadsTo(nextScene, () => Screen.OpenGuildTerritory(mode));

        Assert.Equal(KQ_GuildInnerFrameKind.Battle, KQ_GuildChartDataMgr.m_eShowInnerFrame);
    }

    /// <summary>Players who leave a free fight have to wait, so that they cannot escape from enemies.</summary>
    [Fact]
    public void The_countdown_for_leaving_a_fight_ends_in_town()
    {
        CheckThatThisLeadsTo(Town, StartCountdown);

        void StartCountdown() => Screen.OnExitWaitingTown("text_key_ui_format_end_waitting");
    }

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
