using Orvane.Service;
using static Orvane.Game.KQ_Constant;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that an open view shows the same as a newly opened one after the data behind it has changed.
/// </summary>
public sealed class ViewUpdateScenarios(SharedHeroes heroes) : IClassFixture<SharedHeroes>
{
    private static readonly OrderedDictionary<string, Action<KQ_SquareUI>> InTown = new()
    {
        ["mail"] = town => town.OpenMail(),
        ["missions"] = town => town.OpenMissionPopup(),
        ["challenges"] = town => town.OpenChallengeMissionPopup(),
        ["achievements"] = town => town.OpenArchivePopup(),
        ["materials"] = town => town.OpenMaterialsBoxPopup(),
        ["rankings"] = town => town.OpenTotalRanking(),
        ["options"] = town => town.OpenOptionSettingMenu(),
        ["settings"] = town => town.OptionSettingOpen(KQ_UseOption.GameSetting, vHidden: null),
        ["channels"] = town => town.OpenChannelPopup(),
        ["chat"] = town => town.OpenChattingCTRL(),
        ["friends"] = town => town.OpenFriendScreenButtonSet(),
        ["friend requests"] = town =>
        {
            town.OpenFriendScreenButtonSet();
            town.a_vFriendScreen!.OnClickInviteGameFriend();
        },
        ["mercenary rankings"] = town => town.SelectOpenTotalRanking(KQ_TotalRankMainCategory.Mercenary, 0),
        ["whispers"] = town =>
        {
            town.OpenChattingCTRL();
            town.a_vChattingCTRL!.OnWhisperMode();
        },
        ["mercenary"] = town => town.OpenMercenaryRegisterMenu(),
        ["trial rewards"] = town => town.OnButtonSubjugateReward(),
        ["battlefield rewards"] = town => town.OnButtonBattlefieldReward(),
        ["trial"] = town => town.SubjugatePrepareBegin(),
        ["battlefield"] = town => town.BattlefieldPrepareBegin(),
        ["daily dungeon"] = town =>
        {
            town.DayDungeonPrepareBegin();

            // The menu only shows a price and a reward after these two choices.
            var menu = Scenes.Find<KQ_DayDungeonCtrl>()!;
            menu.SelectElement(KQ_ElementType.Fire);
            menu.ResetMagnification(1);
        },
        ["tower"] = town => town.KayaPrepareBegin(),
        ["raid"] = town => town.RaidPrepareBegin(),
        ["arena"] = town => town.ArenaPrepareBegin(),
    };

    internal const string StageWindow = "the window of a stage";

    /// <summary>The resources whose amounts a view shows, besides gold, odin and adventure points.</summary>
    private static readonly Dictionary<string, KQ_ResourceType[]> ShownResources = new()
    {
        ["materials"] = [fire_halcon, ice_halcon, thunder_halcon, poison_halcon, dark_halcon, costume_stone],
        ["friends"] = [friendship],
        ["daily dungeon"] = [daily_key],
        ["tower"] = [kaya_key, ancient_bless],
        ["raid"] = [raid_key],
        ["arena"] = [arena_key, fame],
        [StageWindow] = [gold_boost, exp_boost, item_boost, suppress_boost],
        ["warTab"] = [Territory_key],
        ["ui_scene_ancientforce"] = [ancient_change_ticket],
        ["ui_scene_costume"] = [costume_stone],
        ["ui_scene_shop"] = [friendship],
    };

    /// <summary>Views with rankings, which are only loaded when the player opens them.</summary>
    private static readonly string[] Rankings = ["rankings", "mercenary rankings", "arena"];

    /// <summary>This menu shows nothing that the test changes, except for the language.</summary>
    private const string RaidMenu = "ui_scene_raid";

    private static readonly string[] GuildTabs = ["membersTab", "boardTab", "warTab", "rankingTab"];

    internal static string[] Menus =>
        [
            .. Directory
                .GetFiles(Path.Combine(Repository.Root, "content", "scenes"), "ui_*.xml")
                .Where(file => File.ReadAllText(file).Contains("base=\"menu\""))
                .Select(file => Path.GetFileNameWithoutExtension(file))
                .Order(),
        ];

    public static TheoryData<string> Views => [m_strSceneTown, .. InTown.Keys, StageWindow, .. GuildTabs, .. Menus];

    /// <summary>This finds views that go on showing old data until the player closes and opens them.</summary>
    [Theory]
    [MemberData(nameof(Views))]
    public void Open_views_show_the_same_as_newly_opened_ones_after_any_change(string view)
    {
        heroes.Lend(inGuild: GuildTabs.Contains(view), (scenario, player) =>
        {
            UndoEarlierChanges(scenario, player);

            // The first visit may open a help page.
            Open(player, view);
            Open(player, view);
            var oldView = ScreenState.Of(player);

            // Change the data behind the open view, the hour and the day. After that, also change the language.
            ChangeAmountsAndMail(scenario, player);
            if (!Rankings.Contains(view))
                scenario.AdvanceClock(TimeSpan.FromHours(25));
            player.WaitUntilIdle().Wait(3);
            var viewWithNewData = ScreenState.Of(player);
            foreach (var type in ShownResources.GetValueOrDefault(view, []))
                Assert.True(player.Shows($"{player.AmountOf(type)}"), $"The amount of {type} is missing.");
            var translatedView = ReadInLanguage(player, "한국어");

            // A newly opened view is always right. The open one must have shown the same, in both languages.
            Open(player, view);
            AssertSame(translatedView, ScreenState.Of(player));
            AssertSame(viewWithNewData, ReadInLanguage(player, "English"));

            // The test proves nothing if the new data has not changed the view. Only this menu shows none of the data.
            if (view != RaidMenu)
                Assert.NotEqual("", oldView.Differences(viewWithNewData));
        });
    }

    internal static void Open(Player player, string view)
    {
        player.GoTo(m_strSceneTown).ArriveInTown().WaitUntilIdle();

        // Each visit begins at a random place, from where other name plates can be seen.
        player.Town.a_vMainChar!.ResetPOS(Vector3.Zero);
        if (InTown.TryGetValue(view, out var open))
        {
            open(player.Town);
        }
        else if (view == StageWindow)
        {
            player.GoTo("ui_scene_stage");
            player.WaitFor(() => player.CanTap("chapters") && player.Find("popup_wait") == null, Player.FramesToAScene);
            KQ_UIBase.a_vCurrentUI!.OnSTAGE(StageIds.Adventure, bKeepBoosts: false);
        }
        else if (view != m_strSceneTown)
        {
            player.GoTo(GuildTabs.Contains(view) ? m_strSceneGuild : view);
        }
        player.WaitUntilIdle().Wait(1);
        if (player.Find("popup_inapp_webview") != null)
            player.PressEscape();
        if (GuildTabs.Contains(view))
            player.WaitUntilIdle().Tap(view);
        player.WaitUntilIdle().Wait(3);
    }

    /// <summary>Changes the language of the game, and returns what the open view shows then.</summary>
    private static ScreenState ReadInLanguage(Player player, string language)
    {
        player.InGame(() => Localization.Language = language);
        player.Wait(1);
        return ScreenState.Of(player);
    }

    internal static void AssertSame(ScreenState openView, ScreenState reopenedView)
    {
        string difference = openView.Differences(reopenedView);
        Assert.True(difference == "", difference);
    }

    /// <summary>
    /// Removes what earlier test cases have left, and advances to the same hour and weekday, because the content of a
    /// view depends on them.
    /// </summary>
    private static void UndoEarlierChanges(Scenario scenario, Player player)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
        {
            service.Db.Execute($"DELETE FROM mail");
            Scenario.SetAmounts(new Ledger(service, account, "scenario"), (KQ_ResourceType.mysterybox_key, 0));
        });

        double daysSinceSameWeekday = (scenario.Service.Now - ServiceSetup.TestDate).TotalDays % 7;
        scenario.AdvanceClock(TimeSpan.FromDays(7 - daysSinceSameWeekday));
        player.Run(player.Account.Load(onFinish: null));
    }

    /// <summary>Gives the player a different amount of each resource, and sends a mail.</summary>
    private static void ChangeAmountsAndMail(Scenario scenario, Player player)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
        {
            var ledger = new Ledger(service, account, "scenario");
            var types = Enum.GetValues<KQ_ResourceType>().Where(type => KQ_ResourceData.GetData(type) != null);
            foreach (var (index, type) in types.Index())
                Scenario.SetAmounts(ledger, (type, 301 + 7 * index));
            ledger.SendMailAndNotify(new Mail("text_key_mail_friendship", KQ_ResourceType.friendship, 10));
        });
        player.Run(player.Account.DoAPI_LOAD_RESOURCE(null));
    }
}
