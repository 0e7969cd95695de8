using System.Reflection;
using System.Runtime.CompilerServices;
using static Orvane.Game.KQ_TriggerType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests every kind of trigger and action in the script of a stage. In a shared stage, an action first goes to the room
/// and runs when it comes back, so that it runs for all players.
/// </summary>
public sealed class StageScriptScenarios : IDisposable
{
    private const int StageId = 10800;
    private const int BossId = 10301;

    // Spawn groups of the stage.
    private const int FirstWave = 1;
    private const int SecondWave = 2;
    private const int BossGroup = 3;
    private const int BossEntrance = 8;

    private const int WholeLevel = 0;

    // Parameters of triggers that compare the health of a unit with a limit.
    private const int Percent = 0;
    private const int Points = 1;
    private const int AtMost = 1;

    /// <summary>
    /// The triggers of the test script. Each has an action that sets the damage factor of the stage to the trigger's
    /// number, in percent. So the damage factor tells which trigger has fired last.
    /// </summary>
    private enum Trigger
    {
        FightRuns = 1,
        BossTouched,
        BossAt30Percent,
        AnyUnitAt10Points,
        BossSkillStarted,
        BossSkillEnded,
        MonsterDied,
        FirstWaveDead,
        MonsterRemoved,
        AllUnitsDead,
        DuelDecided,
        EmptyActionRun,
        TimerActionRun,
        StepActionRun,
        CameraActionRun,
        SoundActionRun,
        OtherSkillStarted,
    }

    /// <summary>The actions of the test script. They run only when a test calls <see cref="Run"/>.</summary>
    private enum Act
    {
        SpawnBoss = 101,
        SpawnFirstWaveAgain,
        ChangeAiOfBoss,
        UseSkillOfBoss,
        SendAutoPlayToBoss,
        MoveHeroToBoss,
        OpenPopup,
        Empty,
        Timer,
        Step,
        Camera,
        Sound,
        ResetFirstAction,
        PlayCutscene,
        PlayOwnCutscene,
        RemoveAllUnits,
        Exit,
        ShowTutorial,
        SpawnSecondWaveWhenBossIsDead,
    }

    private static readonly TriggerRow[] Triggers =
    [
        new(Trigger.FightRuns, none, KQ_TrapType.none, WholeLevel),
        new(Trigger.BossTouched, collision, KQ_TrapType.unit, BossGroup),
        new(Trigger.BossAt30Percent, hp, KQ_TrapType.unit, BossGroup, Percent, AtMost, 30),
        new(Trigger.AnyUnitAt10Points, hp, KQ_TrapType.none, WholeLevel, Points, AtMost, 10),
        new(Trigger.MonsterDied, die, KQ_TrapType.unit, FirstWave),
        new(Trigger.FirstWaveDead, wiped, KQ_TrapType.unit, FirstWave),
        new(Trigger.MonsterRemoved, leave, KQ_TrapType.unit, FirstWave),
        new(Trigger.AllUnitsDead, wiped, KQ_TrapType.none, WholeLevel),
        new(Trigger.DuelDecided, endpvp, KQ_TrapType.none, WholeLevel),
        new(Trigger.EmptyActionRun, action, KQ_TrapType.act, (int)Act.Empty),
        new(Trigger.TimerActionRun, action, KQ_TrapType.act, (int)Act.Timer),
        new(Trigger.StepActionRun, action, KQ_TrapType.act, (int)Act.Step),
        new(Trigger.CameraActionRun, action, KQ_TrapType.act, (int)Act.Camera),
        new(Trigger.SoundActionRun, action, KQ_TrapType.act, (int)Act.Sound),
    ];

    private static readonly ActionRow[] Actions =
    [
        OnUnits(Act.SpawnBoss, KQ_ActionUnitType.spawn, (int)KQ_ActionSpawnType.normal, BossGroup),
        OnUnits(Act.SpawnFirstWaveAgain, KQ_ActionUnitType.spawn, (int)KQ_ActionSpawnType.wiped, FirstWave),
        OnUnits(Act.ChangeAiOfBoss, KQ_ActionUnitType.changeAI, 1, BossGroup),
        OnUnits(Act.SendAutoPlayToBoss, KQ_ActionUnitType.autohunt, BossId, WholeLevel),
        OnUnits(Act.MoveHeroToBoss, KQ_ActionUnitType.targetmove, BossId, WholeLevel),
        new((int)Act.OpenPopup, KQ_ActionType.ui, 0),
        new((int)Act.Empty, KQ_ActionType.none),
        new((int)Act.Timer, KQ_ActionType.timer),
        new((int)Act.Step, KQ_ActionType.step),
        new((int)Act.Camera, KQ_ActionType.camera),
        new((int)Act.Sound, KQ_ActionType.sound),
        new((int)Act.ResetFirstAction, KQ_ActionType.reset, (int)KQ_ActionResetType.action, (int)Trigger.FightRuns),
        new((int)Act.PlayCutscene, KQ_ActionType.cutscene, 0, BossEntrance),
        new((int)Act.PlayOwnCutscene, KQ_ActionType.local_cutscene, 0, BossEntrance),
        OnUnits(Act.RemoveAllUnits, KQ_ActionUnitType.remove),
        new((int)Act.Exit, KQ_ActionType.exit),
        new((int)Act.ShowTutorial, KQ_ActionType.tutorial, 0, 1),
        OnUnits(
            Act.SpawnSecondWaveWhenBossIsDead,
            KQ_ActionUnitType.spawn,
            (int)KQ_ActionSpawnType.wiped,
            BossGroup,
            SecondWave
        ),
    ];

    private readonly Scenario scenario = new();
    private readonly Player player;
    private readonly HashSet<int> actionsRun = [];
    private bool isInRoom;

    public StageScriptScenarios() => player = scenario.StartHero(level: 20);

    private KQ_PlayUI Stage => player.Stage;

    private KQ_MonsterCtrl Boss => Stage.FindUnit<KQ_MonsterCtrl>(BossId)!;

    private static KQ_GameMGR Level => KQ_GameMGR.a_inst;

    public void Dispose() => scenario.Dispose();

    /// <summary>The script of a stage has triggers. They must also work if several players share the stage.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_events_of_a_fight_fire_their_triggers(bool isShared)
    {
        EnterStage(isShared);

        // The first trigger fires when the fight begins.
        player.WaitFor(() => HasFired(Trigger.FightRuns));

        // The hero touches the boss, who then loses health.
        SpawnBoss();
        AssertFires(Trigger.BossTouched, TouchBoss);
        AssertFires(Trigger.BossAt30Percent, () => SetHealthOfBoss(Boss.a_iMaxHP * 3 / 10));
        AssertFires(Trigger.AnyUnitAt10Points, () => SetHealthOfBoss(10));

        // Scripts can also react to the end of a duel. Pretend that there was one.
        AssertFires(Trigger.DuelDecided, EndDuel);

        // First one of four monsters dies and disappears, then the others die, and finally the boss.
        SpawnFourMonsters();
        AssertFires(Trigger.MonsterDied, () => KillMonsters(1));
        player.WaitFor(() => HasFired(Trigger.MonsterRemoved));
        AssertFires(Trigger.FirstWaveDead, () => KillMonsters(3));
        AssertFires(Trigger.AllUnitsDead, () => Run(Act.RemoveAllUnits));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Every_kind_of_action_runs(bool isShared)
    {
        EnterStage(isShared);
        player.WaitFor(() => HasFired(Trigger.FightRuns));

        // Let the boss appear, and fight in another way. Then send the hero to it.
        SpawnBoss();
        AssertCauses(() => Run(Act.ChangeAiOfBoss), () => Boss.a_vUnitBaseDB!.a_iAI == 1);
        AssertActionsSendHeroToBoss();

        // In this test, the script opens the popup for a jackpot.
        AssertCauses(() => Run(Act.OpenPopup), () => Scenes.Find<KQ_JackPotCtrl>().Exists());
        AssertOtherActionsFireTriggers();

        // Remove everybody, and let new monsters come.
        AssertCauses(() => Run(Act.RemoveAllUnits), () => HasFired(Trigger.AllUnitsDead) && Boss?.IsDie() != false);
        SpawnFourMonsters();
        AssertActionsPlayCutscenes();

        AssertExitEndsStage();
        AssertThatEveryKindOfActionHasRun();
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_action_makes_the_boss_use_a_skill_whose_start_and_end_fire_triggers(bool isShared)
    {
        EnterStage(isShared);
        Run(Act.SpawnBoss);
        player.WaitFor(() => Boss?.CanAttack() == true && player.HeroInStage.CanAttack());

        // Take all skills from the boss, so that only the action makes the boss use one.
        var bossSkills = Boss.a_vUnitBaseDB!.GetActiveSKILLs()!;
        var skill = bossSkills[^1]!;
        Array.Clear(bossSkills);
        LoadScriptAboutSkill(skill);

        Run(Act.UseSkillOfBoss);

        // The script has a third trigger, for another skill. HasFired is true only for the latest trigger, so this also
        // fails if that one fires.
        player.WaitFor(() => HasFired(Trigger.BossSkillStarted));
        player.WaitFor(() => HasFired(Trigger.BossSkillEnded));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Actions_that_are_not_possible_now_do_nothing(bool isShared)
    {
        EnterStage(isShared);
        SpawnBoss();

        // Only the first stage has a tutorial, and this is another one.
        Run(Act.ShowTutorial);

        // The second wave may only come when the boss is dead, but the boss is still alive.
        Run(Act.SpawnSecondWaveWhenBossIsDead);

        // Actions run in their order. So when this one has run, the game has already dealt with the other two.
        AssertFires(Trigger.EmptyActionRun, () => Run(Act.Empty));
        player.Wait(1);
        Assert.False(Stage.a_bShowsPopup);
        Assert.False(Stage.ExistsAliveUnit(SecondWave));
    }

    [Fact]
    public void A_client_cannot_end_the_stage_by_sending_an_exit_to_the_room()
    {
        EnterStage(isShared: true);

        // Usually, each game ends the stage by itself. A manipulated client could send this action to the room instead,
        // to end the stage for all players.
        var exit = new CC_ACTION { m_btNetHostTYPE = (byte)KQ_NetOBJType.MainUI };
        long exitId = KQ_Util.ToNetObjID(KQ_NetOBJType.MainUI, lHostID: 0, (int)Act.Exit);
        player.Room.SendCS_OBJACTION(KQ_NetOBJType.Action, exitId, exit);

        // The room sends all messages back in order. So when this action has run, the exit has arrived too.
        AssertFires(Trigger.EmptyActionRun, () => Run(Act.Empty));

        // The stage goes on, so the player can still act.
        Assert.False(KQ_UIBase.a_bLockAction);
    }

    [Fact]
    public void Actions_still_run_while_the_room_is_disconnected()
    {
        EnterStage(isShared: true);
        scenario.Disconnect(player);
        player.WaitFor(() => !player.Room.a_bReady);

        Run(Act.SpawnBoss);

        player.WaitFor(() => Boss != null, Player.FramesToAScene);
    }

    private bool HasFired(Trigger trigger) => player.DamageFactor == (int)trigger / 100f;

    private bool IsCutscenePlaying() => !Stage.CutscenePopupCheck();

    private void AssertFires(Trigger trigger, Action cause) =>
        AssertCauses(cause, () => HasFired(trigger), what: $"{trigger}");

    /// <summary>
    /// Checks that the cause has this effect. In a shared stage, it must not come before the room has replied.
    /// </summary>
    /// <param name="takesTime">
    /// True if the effect needs time. Otherwise the clock stops until the reply arrives, so that the fight does not get
    /// ahead of the test.
    /// </param>
    private void AssertCauses(
        Action cause,
        Func<bool> hasEffect,
        bool takesTime = false,
        [CallerArgumentExpression(nameof(hasEffect))] string what = ""
    )
    {
        Assert.False(hasEffect(), $"True before its cause: {what}");
        cause();
        if (isInRoom)
            Assert.False(hasEffect(), $"True before the room has replied: {what}");
        player.WaitFor(hasEffect, secondsPerFrame: takesTime ? TestClient.FrameSeconds : 0, what: what);
    }

    /// <summary>Automatic play gets a new target, the boss. Then the hero is moved there at once.</summary>
    private void AssertActionsSendHeroToBoss()
    {
        var hero = player.HeroInStage;
        var oldTarget = hero.a_vBasePOS;
        AssertCauses(() => Run(Act.SendAutoPlayToBoss), () => hero.a_vBasePOS != oldTarget);
        AssertCauses(
            () => Run(Act.MoveHeroToBoss),
            () => Vector3.Distance(hero.Owner.Position, Boss.Owner.Position) < 2
        );
    }

    private void AssertOtherActionsFireTriggers()
    {
        // These actions do nothing by themselves, but each has a trigger that fires when it has run.
        AssertFires(Trigger.EmptyActionRun, () => Run(Act.Empty));
        AssertFires(Trigger.TimerActionRun, () => Run(Act.Timer));
        AssertFires(Trigger.StepActionRun, () => Run(Act.Step));
        AssertFires(Trigger.CameraActionRun, () => Run(Act.Camera));
        AssertFires(Trigger.SoundActionRun, () => Run(Act.Sound));

        // The fight is still running. So once its trigger has been reset, it fires again.
        AssertFires(Trigger.FightRuns, () => Run(Act.ResetFirstAction));
    }

    private void AssertActionsPlayCutscenes()
    {
        AssertCauses(() => Run(Act.PlayCutscene), IsCutscenePlaying);
        player.WaitFor(() => !IsCutscenePlaying());

        // This action never goes to the room. Each game runs it at once.
        Run(Act.PlayOwnCutscene);
        Assert.True(IsCutscenePlaying());
    }

    /// <summary>The exit ends the stage, so the player can't act any more. It never goes to the room either.</summary>
    private void AssertExitEndsStage()
    {
        Run(Act.Exit);
        Assert.True(KQ_UIBase.a_bLockAction);
        player.WaitFor(() => player.HasResultWindow);
    }

    private void AssertThatEveryKindOfActionHasRun()
    {
        var testedTypes = Actions.Where(row => actionsRun.Contains(row.Id)).Select(row => row.Type);

        // The action of each trigger has changed the damage. Only the first stage has tutorials.
        testedTypes = [.. testedTypes, KQ_ActionType.damagerate, KQ_ActionType.tutorial];
        Assert.Equal(
            Enum.GetValues<KQ_ActionType>().Except([KQ_ActionType.count]).Order(),
            testedTypes.Distinct().Order()
        );
    }

    /// <summary>Enters the stage with the test script instead of its own.</summary>
    private void EnterStage(bool isShared)
    {
        isInRoom = isShared;
        var row = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, StageId)!;
        typeof(KQ_StageData)
            .GetField("m_bUseNET", BindingFlags.NonPublic | BindingFlags.Instance)!
            .SetValue(row, isShared);
        Scenes.Loaded += ReplaceScript;
        player.EnterStage(StageId);
        Scenes.Loaded -= ReplaceScript;
        Stage.m_vDynamicUIs = [KQ_ResMGR.a_inst.Load<SceneObject>(KQ_Constant.m_strJackPotUI)];

        static void ReplaceScript()
        {
            if (KQ_UIBase.a_vCurrentUI is KQ_PlayUI)
                LoadScript(Triggers, Actions);
        }
    }

    /// <summary>Completes the trigger of the action.</summary>
    private void Run(Act act)
    {
        actionsRun.Add((int)act);
        Level.DoTRIGGER(Level.GetData<KQ_TriggerData>(KQ_ChartType.Trigger, (int)act), vHost: null, iTrap: 0);
    }

    private void SpawnBoss() => AssertCauses(() => Run(Act.SpawnBoss), () => Boss != null, takesTime: true);

    private void SpawnFourMonsters() =>
        AssertCauses(() => Run(Act.SpawnFirstWaveAgain), () => CountMonsters() == 4, takesTime: true);

    /// <summary>Does what the game does when the hero touches the boss.</summary>
    private void TouchBoss() => Level.DoTRIGGER(Boss.a_vSpawnGroup!.GetTriggers(collision), Boss, BossGroup);

    /// <summary>Does what the game does when the hero has won or lost a duel.</summary>
    private void EndDuel() => Level.DoTRIGGER(endpvp, player.HeroInStage);

    private void SetHealthOfBoss(int health)
    {
        Boss.SetHP(health);
        Boss.DoSpawnTRAP(hp);
    }

    private int CountMonsters() => Stage.GetAliveUnit<KQ_UnitBase>(FirstWave)?.Count ?? 0;

    private void KillMonsters(int count)
    {
        foreach (var monster in Stage.GetAliveUnit<KQ_UnitBase>(FirstWave)!.Take(count).ToList())
            monster.Start(monster.OnDIE());
    }

    private static void LoadScript(TriggerRow[] triggers, ActionRow[] actions)
    {
        // Each action has a trigger with the same ID. It is a timer, and nothing but the test completes those.
        var startTriggers = actions.Select(act => new TriggerRow((Trigger)act.Id, timer, KQ_TrapType.none, WholeLevel));
        var damageActions = triggers.Select(trigger => new ActionRow(
            (int)trigger.Id,
            KQ_ActionType.damagerate,
            (int)trigger.Id
        ));
        LoadTable(KQ_ChartType.Trigger, triggers.Concat(startTriggers).Select(row => row.ToJson()));
        LoadTable(KQ_ChartType.Action, actions.Concat(damageActions).Select(row => row.ToJson()));
        foreach (var group in Level.GetRows<KQ_SpawnGroupData>(KQ_ChartType.SpawnGroup))
            group.a_vTriggers = null;
        Level.ArrangeLevel();

        static void LoadTable(KQ_ChartType type, IEnumerable<JsonNode> rows) =>
            Level.GetChartDB(type)!.Load(JsonNode.Array(rows), type);
    }

    /// <summary>
    /// Loads a script with an action that makes the boss use the skill. Two triggers are for its start and its end. The
    /// third one is for another skill, so it must not fire.
    /// </summary>
    private static void LoadScriptAboutSkill(KQ_SkillBase skill)
    {
        int skillId = skill.GetSKILLID();
        int otherSkillId = skillId + 1;
        LoadScript(
            [
                OnSkillOfBoss(Trigger.BossSkillStarted, usingskill, skillId),
                OnSkillOfBoss(Trigger.BossSkillEnded, endskill, skillId),
                OnSkillOfBoss(Trigger.OtherSkillStarted, usingskill, otherSkillId),
            ],
            [OnUnits(Act.UseSkillOfBoss, KQ_ActionUnitType.execSkill, skill.a_iID, BossGroup)]
        );
    }

    /// <summary>Creates a trigger that fires when the boss starts or ends a skill.</summary>
    private static TriggerRow OnSkillOfBoss(Trigger trigger, KQ_TriggerType moment, int skillId) =>
        new(trigger, moment, KQ_TrapType.unit, BossGroup, skillId);

    private static ActionRow OnUnits(Act act, KQ_ActionUnitType type, params int[] parameters) =>
        new((int)act, KQ_ActionType.unit, [(int)type, .. parameters]);

    private static JsonNode CreateRow(int[] parameters, params (string Column, int Value)[] cells)
    {
        var row = JsonNode.Object();
        foreach (var (column, value) in cells)
            KQ_JSONCtrl.Set(row, column, value);
        KQ_JSONCtrl.Set(row, "iParamCount", parameters.Length);
        for (int i = 0; i < parameters.Length; i++)
            KQ_JSONCtrl.Set(row, $"iParam{i}", parameters[i]);
        return row;
    }

    /// <param name="Trap">The action or spawn group whose events the trigger counts, or the whole level.</param>
    private sealed record TriggerRow(
        Trigger Id,
        KQ_TriggerType Type,
        KQ_TrapType TrapType,
        int Trap,
        params int[] Parameters
    )
    {
        public JsonNode ToJson() =>
            CreateRow(
                Parameters,
                ("iID", (int)Id),
                ("btType", (int)Type),
                ("btTrapType", (int)TrapType),
                ("iTrapCount", 1),
                ("iTrap0", Trap),
                ("iCount0", 1)
            );
    }

    private sealed record ActionRow(int Id, KQ_ActionType Type, params int[] Parameters)
    {
        public JsonNode ToJson() => CreateRow(Parameters, ("iID", Id), ("iTriggerID", Id), ("btType", (int)Type));
    }
}
