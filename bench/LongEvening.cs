using System.Diagnostics;
using System.Runtime.CompilerServices;
using Orvane.Desktop;
using Orvane.Game;
using Orvane.Scenarios;
using Orvane.Service;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// A veteran with a full bag, a real service and the real renderer. His sign-in must take under a second and any screen
/// must open within half a second. After 200 changes of scene through all modes, memory must be under 500 MB, and
/// within 10 % of what it was after the first 20.
/// </summary>
public sealed class LongEvening : Topic
{
    private const int EarlyChanges = 20,
        Changes = 200,
        Level = 90,
        LargestBag = 15,
        RoomForDrops = 12;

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

    private static readonly string[] TownWindows =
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

    private int ChangesMade =>
        player.ScenesSeen.Count(scene => !scene.StartsWith(KQ_ResMGR.LoadingScene, StringComparison.Ordinal));

    public override void Run()
    {
        if (WindowSystem.UnavailableReason != null)
        {
            Report("needs a display", "try xvfb-run");
            return;
        }

        Precompiler.Start(typeof(Client).Assembly, typeof(GameWindow).Assembly, typeof(KQ_UIBase).Assembly).Join();
        using (scenario = new Scenario(setup: new() { Residents = true, Timetable = true }) { RealTime = true })
        {
            PlayFirstDay();
            player = scenario.Start("Aldric").RunTo(KQ_ResMGR.LoginScene);
            using (window = new GameWindow("Orvane", (1280, 720), hidden: true))
            {
                SignIn();
                OpenScreens();
                Wander();
            }
        }
    }

    // Apart, so that nothing holds on to the game that has ended.
    [MethodImpl(MethodImplOptions.NoInlining)]
    private void PlayFirstDay() => scenario.Quit(scenario.StartInTown(level: Level, prepare: Equip));

    private static void Equip(Hero hero, Ledger ledger)
    {
        Guilds.Admit(hero.Service, hero.Account, "Dawn Patrol");
        hero.Service.Db.Execute($"UPDATE character SET inventory_level = {LargestBag} WHERE serial = {hero.Serial}");
        int room = KQ_InvenLevelData.GetInvenLevelData(LargestBag)!.a_iMAX - RoomForDrops - hero.Record.a_vITEMs.Count;
        var (larger, rows) = (Hero.FindById(hero.Service, hero.Serial)!, KQ_ItemData.a_vBookItemData);
        for (int i = 0; i < room; i++)
            ledger.GrantItem(larger, Items.CreateItem(rows[i % rows.Count], KQ_ItemGradeType.ancient));
        larger.Save();
        ledger.Pay(KQ_ResourceType.odin, 100_000);
    }

    private void SignIn()
    {
        player.WaitFor(() => player.CanTap("enter"), Player.FramesToAScene);
        Time("sign-in, from the tap on Enter to the drawn town", () =>
        {
            player.Tap("enter");
            player.RunTo(KQ_Constant.m_strSceneTown);
        });
        var options = KQ_ResMGR.a_inst;
        options.a_CheckSuppressionExplanation =
            options.a_CheckBattlefieldExplanation =
            options.a_CheckRaidExplanation =
                true;
        options.a_CheckKayaExplanation = options.a_CheckDailyExplanation = options.a_CheckGuildExplanation = true;
        options.a_CheckArenaExplanation = true;
        Report("items in the bag", $"{player.SettleInTown().Account.GetCharacterDB()!.a_vITEMs.Count, 6}");
    }

    private void OpenScreens()
    {
        foreach (string button in TownWindows)
        {
            player.Town.FoldRightGroup(false);
            player.Pass(0.5f);
            Time($"first opening of the town's {button}", () =>
            {
                player.Tap(button);
                player.WaitFor(() => player.Seek("popup_wait") == null && player.Account.IsSyncAPI());
            });
            player.SettleInTown();
        }

        foreach (string menu in Menus)
        {
            Time($"first opening of {menu}", () => player.GoTo(menu));
            Time("and back to the town", () => player.GoTo(KQ_Constant.m_strSceneTown));
            player.SettleInTown();
        }
    }

    private void Wander()
    {
        Action<int>[] trips =
        [
            round => player.EnterStage(10100 + round * 3 % 12 * 10000 + round % 12 * 100),
            _ => Alone(3010100),
            _ => Alone(4000001),
            _ => Alone(5000001),
            _ => Alone(7000001),
            _ => Arena(),
            _ => At(12, 10, 1010100),
            _ => At(12, 15, 10040100),
            _ => At(12, 31, 10050100),
            _ => At(13, 10, 10060100),
            _ => Plunder(),
            _ => LiveRaid(),
            round => player.GoTo(Menus[round % Menus.Length]),
        ];

        var (first, early, account) = (ChangesMade, default((long Managed, long Whole)?), player.Account.a_lSerialNO);
        for (int trip = 0; ChangesMade - first < Changes; trip++)
        {
            scenario.InService(service => Restock(service, account));
            trips[trip % trips.Length](trip / trips.Length);
            for (int second = 0; second < 3; second++)
                Draw().Pass(1);
            player.GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
            Draw();
            if (early == null && ChangesMade - first >= EarlyChanges)
                early = Memory($"after {ChangesMade - first} changes");
        }

        var late = Memory($"after {ChangesMade - first} changes");
        Report(
            "growth of the managed heap, and of the process",
            $"{100.0 * late.Managed / early!.Value.Managed - 100, 6:F1} % "
                + $"{100.0 * late.Whole / early.Value.Whole - 100, 6:F1} %"
        );
    }

    private static void Restock(LocalService service, long account)
    {
        var ledger = new Ledger(service, account, "bench");
        ledger.Pay(KQ_ResourceType.adv_point, Math.Max(0, 50 - ledger.AmountOf(KQ_ResourceType.adv_point)));
    }

    // Past the menu that would choose a party and pay.
    private void Alone(int stageID)
    {
        var party = new KQ_RaidConfig();
        var twin = KQ_RaidAlong.Own(player.Account.GetCharacterDB()!);
        party.ResetConfig(default, 0, default, [twin, twin]);
        KQ_ResMGR.a_inst.ClearBOTs();
        party.CreateBots(KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, stageID)!);
        var door = new SceneObject("door");
        player.Enters(
            stageID,
            door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stageID }).LoadScene
        );
    }

    private void At(int hour, int minute, int stageID)
    {
        scenario.AdvanceTo(hour, minute);
        player.Pass(0.5f);
        KQ_ResMGR.a_inst.ClearBOTs();
        player.SettleInTown().EnterStage(stageID);
    }

    private void Arena()
    {
        player.OpenArena().WaitAndTap("arenaStart");
        player.ReachTheRing();
    }

    private void Plunder()
    {
        scenario.AdvanceTo(18, 10);
        player.SettleInTown().WaitAndTap("plunder");
        player.WaitForText("defending");
        player.Pass(1);
        player.TapInRow("Team 1", "attack");
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
    }

    private void LiveRaid()
    {
        player.OpenContent("raid", "popup_raid_select").Tap("liveRaid");
        player.RunTo(KQ_Constant.m_strSceneRTRaid).WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady());
        player.WaitAndTap("startRaid");
        player.Enters(KQ_Constant.m_iREALTIMERAIDSTAGE, () => player.Agree("?"));
    }

    private Player Draw()
    {
        window.Capture().Dispose();
        return player;
    }

    private void Time(string what, Action open)
    {
        var watch = Stopwatch.StartNew();
        open();
        Draw();
        Report(what, $"{watch.ElapsedMilliseconds, 6} ms");
    }

    // The software renderer keeps its buffers in the process, so the second figure holds them.
    private static (long Managed, long Whole) Memory(string when)
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        var held = (Managed: GC.GetTotalMemory(false), Whole: Environment.WorkingSet);
        Report($"{when}: managed heap, whole process", $"{held.Managed >> 20, 6} MB {held.Whole >> 20, 6} MB");
        return held;
    }
}
