using System.Diagnostics;
using System.Runtime.CompilerServices;
using Orvane.Desktop;
using Orvane.Game;
using Orvane.Scenarios;
using Orvane.Service;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// A long evening of a player with a full bag, with a real service and a real window. Signing in must take less than a
/// second, and each screen must open within half a second. After 200 changes of scene through all modes, the game must
/// use less than 500 MB of memory, and at most 10 % more than after the first 20 changes.
/// </summary>
public sealed class LongEvening : Topic
{
    // After these numbers of scene changes, the memory is measured.
    private const int EarlySceneChanges = 20;
    private const int SceneChanges = 200;

    private const int HeroLevel = 90;
    private const int LargestBag = 15;
    private const int FreeSlots = 12;

    // Scenes with menus.
    private static readonly string[] Menus =
    [
        KQ_Constant.m_strSceneInven,
        "ui_scene_skill",
        KQ_Constant.m_strSceneShop,
        KQ_Constant.m_strSceneCostumeShop,
        KQ_Constant.m_strSceneGuild,
        KQ_Constant.m_strSceneItemAtlas,
        KQ_Constant.m_strSceneAncientForce,
        KQ_Constant.m_strSceneStage,
        KQ_ResMGR.CharacterScene,
    ];

    // Buttons of the town that open popups.
    private static readonly string[] TownButtons =
    [
        "arena",
        "battlefield",
        "valor",
        "kaya",
        "daily",
        "raid",
        "missions",
        "mail",
        "friends",
        "rankings",
        "mercenaryOff",
    ];

    private Scenario scenario = null!;
    private Player player = null!;
    private GameWindow window = null!;

    private int SceneChangesSoFar =>
        player.ScenesSeen.Count(scene => !scene.StartsWith(KQ_ResMGR.LoadingScene, StringComparison.Ordinal));

    public override bool NeedsDisplay => true;

    /// <summary>Plays a first day to create the account, starts the game again, and measures the evening.</summary>
    public override void Run()
    {
        CompileGame();
        using (scenario = new Scenario(setup: new() { Residents = true, Timetable = true }) { RealTime = true })
        {
            PlayFirstDay();
            player = scenario.StartGame("Aldric").WaitForScene(KQ_ResMGR.LoginScene);
            using (window = new GameWindow("Orvane", (1280, 720), hidden: true))
            {
                SignIn();
                OpenScreens();
                PlayAllModes();
            }
        }
    }

    // A method of its own, so that no local variable keeps the game of the first day in memory.
    [MethodImpl(MethodImplOptions.NoInlining)]
    private void PlayFirstDay() => scenario.QuitGame(scenario.StartInTown(level: HeroLevel, prepare: FillBag));

    /// <summary>Gives the hero a guild, odin, and the largest bag, which is nearly full.</summary>
    private static void FillBag(Hero hero, Ledger ledger)
    {
        Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn Patrol");
        hero.Service.Db.Execute($"UPDATE character SET inventory_level = {LargestBag} WHERE serial = {hero.Serial}");
        int bagSize = KQ_InvenLevelData.GetInvenLevelData(LargestBag)!.a_iMAX;
        int newItems = bagSize - FreeSlots - hero.Record.a_vITEMs.Count;

        // The hero is loaded again to get the larger bag.
        var heroWithLargeBag = Hero.FindById(hero.Service, hero.Serial)!;
        var rows = KQ_ItemData.a_vBookItemData;
        for (int i = 0; i < newItems; i++)
            ledger.GrantItem(heroWithLargeBag, Items.CreateItem(rows[i % rows.Count], KQ_ItemGradeType.ancient));

        heroWithLargeBag.Save();
        ledger.Grant(KQ_ResourceType.odin, 100_000);
    }

    /// <summary>Measures the sign-in, and prepares the player for the menus.</summary>
    private void SignIn()
    {
        player.WaitFor(() => player.CanTap("enter"), Player.FramesToAScene);
        MeasureOpening("sign-in, from the tap on Enter to the drawn town", () =>
        {
            player.Tap("enter");
            player.WaitForScene(KQ_Constant.m_strSceneTown);
        });

        // The menus would explain themselves when they are opened for the first time.
        var options = KQ_ResMGR.a_inst;
        options.a_CheckSuppressionExplanation = true;
        options.a_CheckBattlefieldExplanation = true;
        options.a_CheckRaidExplanation = true;
        options.a_CheckKayaExplanation = true;
        options.a_CheckDailyExplanation = true;
        options.a_CheckGuildExplanation = true;
        options.a_CheckArenaExplanation = true;
        Report("items in the bag", $"{player.ArriveInTown().Account.GetCharacterDB()!.a_vITEMs.Count, 6}");
    }

    /// <summary>Measures how long each popup of the town and each menu takes to open for the first time.</summary>
    private void OpenScreens()
    {
        foreach (string button in TownButtons)
        {
            player.Town.FoldRightGroup(false);
            player.Wait(0.5f);
            MeasureOpening($"first opening of the town's {button}", () =>
            {
                player.Tap(button);
                player.WaitFor(() => player.Find("popup_wait") == null && player.Account.IsSyncAPI());
            });
            player.ArriveInTown();
        }

        foreach (string menu in Menus)
        {
            MeasureOpening($"first opening of {menu}", () => player.GoTo(menu));
            MeasureOpening("and back to the town", () => player.GoTo(KQ_Constant.m_strSceneTown));
            player.ArriveInTown();
        }
    }

    /// <summary>
    /// Plays all modes and opens all menus in turn, with a visit to the town after each. Measures the memory at the
    /// beginning and at the end.
    /// </summary>
    private void PlayAllModes()
    {
        // The argument says how often the list has been played before.
        Action<int>[] trips =
        [
            round => player.EnterStage(ChooseStage(round)),
            _ => EnterDungeon(StageIds.DailyDungeon),
            _ => EnterDungeon(StageIds.TowerFloor),
            _ => EnterDungeon(StageIds.Raid),
            _ => EnterDungeon(StageIds.Territory),
            _ => EnterArena(),
            _ => EnterAt(hour: 12, minute: 10, StageIds.Trial),
            _ => EnterAt(hour: 12, minute: 15, StageIds.Melee),
            _ => EnterAt(hour: 12, minute: 31, StageIds.FreeFight),
            _ => EnterAt(hour: 13, minute: 10, StageIds.Battlefield),
            _ => EnterPlunder(),
            _ => EnterLiveRaid(),
            round => player.GoTo(Menus[round % Menus.Length]),
        ];

        const int secondsPerTrip = 3;

        long account = player.Account.a_lSerialNO;
        int changesBefore = SceneChangesSoFar;
        (long Managed, long Process)? early = null;
        for (int trip = 0; SceneChangesSoFar - changesBefore < SceneChanges; trip++)
        {
            scenario.InService(service => RefillAdventurePoints(service, account));
            var (round, number) = Math.DivRem(trip, trips.Length);
            trips[number](round);
            for (int second = 0; second < secondsPerTrip; second++)
            {
                DrawFrame();
                player.Wait(1);
            }

            player.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();
            DrawFrame();
            if (early == null && SceneChangesSoFar - changesBefore >= EarlySceneChanges)
                early = MeasureMemory($"after {SceneChangesSoFar - changesBefore} changes");
        }

        var late = MeasureMemory($"after {SceneChangesSoFar - changesBefore} changes");
        Report(
            "growth of the managed heap, and of the process",
            $"{100.0 * late.Managed / early!.Value.Managed - 100, 6:F1} % "
                + $"{100.0 * late.Process / early.Value.Process - 100, 6:F1} %"
        );
    }

    /// <summary>Returns a stage of the campaign. Each round plays another one, in another chapter.</summary>
    private static int ChooseStage(int round)
    {
        int chapter = 1 + round * 3 % 12;
        int stage = 1 + round % 12;
        return chapter * 10_000 + stage * 100;
    }

    /// <summary>Gives the player enough points to start any stage.</summary>
    private static void RefillAdventurePoints(LocalService service, long account)
    {
        var ledger = new Ledger(service, account, "bench");
        long missing = 50 - ledger.AmountOf(KQ_ResourceType.adv_point);
        ledger.Grant(KQ_ResourceType.adv_point, Math.Max(0, missing));
    }

    /// <summary>
    /// Enters a dungeon with two bots, without its menu, in which the player would choose them and pay.
    /// </summary>
    private void EnterDungeon(int stageId)
    {
        var party = new KQ_RaidConfig();
        var copyOfHero = KQ_RaidAlong.Own(player.Account.GetCharacterDB()!);
        party.ResetConfig(eReward: default, iGambleGroupID: 0, eDifficulty: default, [copyOfHero, copyOfHero]);
        KQ_ResMGR.a_inst.ClearBOTs();
        party.CreateBots(KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, stageId)!);

        var door = new SceneObject("door");
        var loader = door.Add<KQ_SceneLoader>();
        var stage = door.Add(new KQ_StageCtrl { a_vLoader = loader, a_iStageID = stageId });
        player.EnterStageBy(stageId, stage.LoadScene);
    }

    /// <summary>Enters a stage that is open only at certain hours.</summary>
    private void EnterAt(int hour, int minute, int stageId)
    {
        scenario.AdvanceClockTo(hour, minute);
        player.Wait(0.5f);
        KQ_ResMGR.a_inst.ClearBOTs();
        player.ArriveInTown().EnterStage(stageId);
    }

    private void EnterArena()
    {
        player.OpenArena().WaitAndTap("arenaStart");
        player.WaitForDuel();
    }

    private void EnterPlunder()
    {
        scenario.AdvanceClockTo(18, 10);
        player.ArriveInTown().WaitAndTap("plunder");
        player.WaitForText("defending");
        player.Wait(1);
        player.TapInRow("Team 1", "attack");
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
    }

    private void EnterLiveRaid()
    {
        player.OpenTownWindow("raid", "popup_raid_select").Tap("liveRaid");
        player.WaitForScene(KQ_Constant.m_strSceneRTRaid).WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady());
        player.WaitAndTap("startRaid");
        player.EnterStageBy(KQ_Constant.m_iREALTIMERAIDSTAGE, () => player.ConfirmMessageBox("?"));
    }

    private void DrawFrame() => window.Capture().Dispose();

    /// <summary>Prints how long it takes to open something and to draw it.</summary>
    private void MeasureOpening(string what, Action open)
    {
        var watch = Stopwatch.StartNew();
        open();
        DrawFrame();
        Report(what, $"{watch.ElapsedMilliseconds, 6} ms");
    }

    /// <summary>
    /// Prints and returns the memory of the game's objects and of the whole process, in bytes. On a computer without a
    /// graphics card, the second number includes what such a card would store.
    /// </summary>
    private static (long Managed, long Process) MeasureMemory(string when)
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);

        const int bytesPerMegabyte = 1 << 20;
        long managed = GC.GetTotalMemory(forceFullCollection: false);
        long process = Environment.WorkingSet;
        Report(
            $"{when}: managed heap, whole process",
            $"{managed / bytesPerMegabyte, 6} MB {process / bytesPerMegabyte, 6} MB"
        );
        return (managed, process);
    }
}
