using System.Reflection;
using static Orvane.Game.KQ_TriggerType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests every kind of trigger and action on the monsters of one stage, both offline and through a real room.
/// </summary>
public sealed class StageScriptScenarios : IDisposable
{
    private const int StageID = 10800;
    private const int Boss = 10301;

    // Each trigger row sets the damage rate to its own ID. Group 3 is the boss, and group 1 is the first wave.
    private static readonly string[] Listeners =
    [
        Trigger(1, none, 0, 0),
        Trigger(2, collision, 2, 3),
        Trigger(3, hp, 2, 3, 0, 1, 30),
        Trigger(4, hp, 0, 0, 1, 1, 10),
        Trigger(7, die, 2, 1),
        Trigger(8, wiped, 2, 1),
        Trigger(9, leave, 2, 1),
        Trigger(10, wiped, 0, 0),
        Trigger(11, endpvp, 0, 0),
        Trigger(12, action, 1, 108),
        Trigger(13, action, 1, 109),
        Trigger(14, action, 1, 110),
        Trigger(15, action, 1, 111),
        Trigger(16, action, 1, 112),
    ];

    // From ID 100 on, each action has a trigger with the same ID that only the test activates.
    private static readonly string[] Deeds =
    [
        Action(101, KQ_ActionType.unit, 0, 0, 3),
        Action(102, KQ_ActionType.unit, 0, 1, 1),
        Action(103, KQ_ActionType.unit, 2, 1, 3),
        Action(105, KQ_ActionType.unit, 4, Boss, 0),
        Action(106, KQ_ActionType.unit, 5, Boss, 0),
        Action(107, KQ_ActionType.ui, 0),
        Action(108, KQ_ActionType.none),
        Action(109, KQ_ActionType.timer),
        Action(110, KQ_ActionType.step),
        Action(111, KQ_ActionType.camera),
        Action(112, KQ_ActionType.sound),
        Action(113, KQ_ActionType.reset, 1, 1),
        Action(114, KQ_ActionType.cutscene, 0, 8),
        Action(115, KQ_ActionType.local_cutscene, 0, 8),
        Action(116, KQ_ActionType.unit, 1),
        Action(117, KQ_ActionType.exit),
        Action(118, KQ_ActionType.tutorial, 0, 1),
        Action(119, KQ_ActionType.unit, 0, 1, 3, 2),
    ];

    private readonly Scenario scenario = new();
    private readonly Player player;
    private readonly HashSet<int> tried = [];

    public StageScriptScenarios() => player = scenario.StartHero(level: 20);

    private KQ_PlayUI Stage => player.Stage;

    private KQ_MonsterCtrl Chief => Stage.FindUnit<KQ_MonsterCtrl>(Boss)!;

    private static KQ_GameMGR Level => KQ_GameMGR.a_inst;

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Every_trigger_fires_and_every_action_runs(bool inRoom)
    {
        Enter(inRoom);
        var hero = Stage.a_vMainChar!;
        var start = hero.a_vBasePOS;
        (string What, Action Cause, Func<bool> Effect, bool IsPrivate)[] cases =
        [
            ("spawn", () => Hit(101), () => Chief != null, false),
            (
                "collision",
                () => Level.DoTRIGGER(Chief.a_vSpawnGroup!.GetTriggers(collision), Chief, 3),
                () => Rate(2),
                false
            ),
            ("life in per cent", () => Wound(Chief.a_iMaxHP * 3 / 10), () => Rate(3), false),
            ("life in points", () => Wound(10), () => Rate(4), false),
            ("change of AI", () => Hit(103), () => Chief.a_vUnitBaseDB!.a_iAI == 1, false),
            ("hunt", () => Hit(105), () => hero.a_vBasePOS != start, false),
            ("move", () => Hit(106), () => Vector3.Distance(hero.Owner.Position, Chief.Owner.Position) < 2, false),
            ("popup", () => Hit(107), () => Scenes.Find<KQ_JackPotCtrl>().Exists(), false),
            .. Enumerable
                .Range(0, 5)
                .Select(i => ($"relay {i}", (Action)(() => Hit(108 + i)), (Func<bool>)(() => Rate(12 + i)), false)),
            ("reset", () => Hit(113), () => Rate(1), false),
            ("end of a duel", () => Level.DoTRIGGER(endpvp, hero), () => Rate(11), false),
            ("spawn of the wiped out", () => Hit(102), () => Stage.GetAliveUnit<KQ_UnitBase>(1)?.Count == 4, false),
            ("death", () => Kill(1), () => Rate(7), false),
            ("leaving", () => { }, () => Rate(9), false),
            ("group wiped out", () => Kill(3), () => Rate(8), false),
            ("removal, level wiped out", () => Hit(116), () => Rate(10) && Chief?.IsDie() != false, false),
            ("cutscene", () => Hit(114), () => !Stage.CutscenePopupCheck(), false),
            ("its end", () => { }, () => Stage.CutscenePopupCheck(), false),
            ("own cutscene", () => Hit(115), () => !Stage.CutscenePopupCheck(), true),
            ("exit", () => Hit(117), () => KQ_UIBase.a_bLockAction, true),
        ];
        string[] takeTime = ["spawn", "spawn of the wiped out", "leaving", "its end"];

        player.WaitFor(() => Rate(1), what: "the trigger of every frame");
        foreach (var (what, cause, effect, isPrivate) in cases)
        {
            Assert.False(effect(), $"{what}: there before its cause");
            cause();
            Assert.True(!inRoom || effect() == isPrivate, $"{what}: must {(isPrivate ? "not " : "")}wait for the echo");

            // The clock stops while a message travels through the room. Otherwise the fight could get ahead of the test
            // on a busy machine.
            player.WaitFor(effect, seconds: takeTime.Contains(what) ? TestClient.FrameSeconds : 0, what: what);
        }

        player.WaitFor(() => Stage.a_vResultUI.Exists());

        // Each trigger has set a damage rate. Lessons only exist in the first stage.
        var kinds = Level
            .GetRows<KQ_ActionData>(KQ_ChartType.Action)
            .Where(row => tried.Contains(row.a_iID))
            .Select(row => row.a_eType);
        KQ_ActionType[] elsewhere = [KQ_ActionType.damagerate, KQ_ActionType.tutorial, KQ_ActionType.count];
        Assert.Empty(Enum.GetValues<KQ_ActionType>().Except([.. kinds, .. elsewhere]));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Scripted_skills_fire_triggers_at_their_start_and_end_and_invalid_actions_do_nothing(bool inRoom)
    {
        Enter(inRoom);
        Hit(101);
        player.WaitFor(() => Chief?.CanAttack() == true && Stage.a_vMainChar!.CanAttack());
        var ordered = Chief.a_vUnitBaseDB!.GetActiveSKILLs()![^1]!;
        int skill = ordered.GetSKILLID();
        Array.Clear(Chief.a_vUnitBaseDB.GetActiveSKILLs()!);
        LoadScript(
            [
                Trigger(5, usingskill, 2, 3, skill),
                Trigger(6, endskill, 2, 3, skill),
                Trigger(17, usingskill, 2, 3, skill + 1),
            ],
            [Action(104, KQ_ActionType.unit, 3, ordered.a_iID, 3), .. Deeds[^2..]]
        );

        Array.ForEach([118, 119, 104], Hit);
        player.WaitFor(() => Rate(5));
        player.WaitFor(() => Rate(6));
        Assert.Equal((false, false), (Stage.a_bShowsPopup, Stage.ExistsAliveUnit(2)));
    }

    [Fact]
    public void Actions_still_run_after_the_room_is_lost_and_a_received_exit_is_ignored()
    {
        Enter(inRoom: true);
        var room = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!;
        var exit = new CC_ACTION { m_btNetHostTYPE = (byte)KQ_NetOBJType.MainUI };
        room.SendCS_OBJACTION(KQ_NetOBJType.Action, KQ_Util.ToNetObjID(KQ_NetOBJType.MainUI, 0, 117), exit);
        Hit(108);
        player.WaitFor(() => Rate(12));
        Assert.False(KQ_UIBase.a_bLockAction);

        scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM);
        player.WaitFor(() => !room.a_bReady);
        Hit(101);
        player.WaitFor(() => Chief != null, Player.FramesToAScene);
    }

    private static string Trigger(int id, KQ_TriggerType kind, int trapKind, int trap, params int[] values) =>
        $"iID={id} btType={(int)kind} btTrapType={trapKind} iTrapCount=1 iTrap0={trap} iCount0=1 {Values(values)}";

    private static string Action(int id, KQ_ActionType kind, params int[] values) =>
        $"iID={id} iTriggerID={id} btType={(int)kind} {Values(values)}";

    private static string Values(int[] values) =>
        $"iParamCount={values.Length} " + string.Join(' ', values.Select((value, i) => $"iParam{i}={value}"));

    private static int IdOf(string row) => int.Parse(row.Split(' ')[0]["iID=".Length..]);

    private static void LoadScript(string[] listeners, string[] deeds)
    {
        Fill(KQ_ChartType.Trigger, listeners.Concat(deeds.Select(deed => Trigger(IdOf(deed), timer, 0, 0))));
        Fill(
            KQ_ChartType.Action,
            deeds.Concat(listeners.Select(row => Action(IdOf(row), KQ_ActionType.damagerate, IdOf(row))))
        );
        foreach (var group in Level.GetRows<KQ_SpawnGroupData>(KQ_ChartType.SpawnGroup))
            group.a_vTriggers = null;
        Level.ArrangeLevel();

        static void Fill(KQ_ChartType type, IEnumerable<string> rows) =>
            Level.GetChartDB(type)!.Load(JsonNode.Array(rows.Select(Row)), type);
    }

    private static JsonNode Row(string cells)
    {
        var row = JsonNode.Object();
        foreach (
            string[] cell in cells.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(cell => cell.Split('='))
        )
        {
            KQ_JSONCtrl.Set(row, cell[0], cell[1]);
        }
        return row;
    }

    private bool Rate(int percent) => Stage.a_fDR == percent / 100f;

    private void Enter(bool inRoom)
    {
        var row = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, StageID)!;
        typeof(KQ_StageData)
            .GetField("m_bUseNET", BindingFlags.NonPublic | BindingFlags.Instance)!
            .SetValue(row, inRoom);
        Scenes.Loaded += Rewrite;
        player.EnterStage(StageID);
        Scenes.Loaded -= Rewrite;
        Stage.m_vDynamicUIs = [KQ_ResMGR.a_inst.Load<SceneObject>(KQ_Constant.m_strJackPotUI)];

        static void Rewrite()
        {
            if (KQ_UIBase.a_vCurrentUI is KQ_PlayUI)
                LoadScript(Listeners, Deeds);
        }
    }

    private void Hit(int id)
    {
        tried.Add(id);
        Level.DoTRIGGER(Level.GetData<KQ_TriggerData>(KQ_ChartType.Trigger, id), null, 0);
    }

    private void Wound(int life)
    {
        Chief.SetHP(life);
        Chief.DoSpawnTRAP(hp);
    }

    private void Kill(int count) =>
        Stage.GetAliveUnit<KQ_UnitBase>(1)!.Take(count).ToList().ForEach(unit => unit.Start(unit.OnDIE()));
}
