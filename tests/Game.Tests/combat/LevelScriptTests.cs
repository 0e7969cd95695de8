namespace Orvane.Game.Tests;

/// <summary>
/// Tests the script of a level. Events, such as a hero who enters an area, complete triggers. A complete trigger runs
/// its actions once.
/// </summary>
public sealed class LevelScriptTests : IDisposable
{
    // IDs of triggers and their actions.
    private const int FirstTrigger = 1;
    private const int SecondTrigger = 2;
    private const int ResetTrigger = 3;
    private const int FirstAction = 10;
    private const int SecondAction = 20;
    private const int ResetAction = 30;

    // What a reset, which is an action of type 1, applies to. The first parameter is 0 for triggers and 1 for actions,
    // the others are their IDs. Without IDs, it applies to all.
    private const string AllTriggers = "iParamCount=1 iParam0=0";
    private const string OnlyFirstTrigger = "iParamCount=2 iParam0=0 iParam1=1";
    private const string AllActions = "iParamCount=1 iParam0=1";
    private const string SecondAndUnknownAction = "iParamCount=3 iParam0=1 iParam1=20 iParam2=99";
    private const string UnknownKind = "iParamCount=1 iParam0=2";

    private readonly GameClient game = new();
    private readonly Stage stage = new SceneObject("stage").Add<Stage>();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_trigger_runs_its_actions_once_after_every_trap_is_hit_often_enough()
    {
        const int trapHitTwice = 3;
        const int trapHitOnce = 4;
        const int otherTrap = 5;
        const int anotherAction = 11;

        // The trigger needs two hits on one trap and one hit on another. Then it runs two actions.
        Load(
            [$"iID={FirstTrigger} iTrapCount=2 iTrap0={trapHitTwice} iCount0=2 iTrap1={trapHitOnce} iCount1=1"],
            [$"iID={FirstAction} iTriggerID={FirstTrigger}", $"iID={anotherAction} iTriggerID={FirstTrigger}"]
        );

        // Each trap still needs a hit of its own, however often the others are hit.
        HitTrap(trapHitOnce);
        HitTrap(trapHitOnce);
        HitTrap(trapHitTwice);
        HitTrap(otherTrap);
        Assert.Empty(stage.Actions);

        HitTrap(trapHitTwice);
        Assert.Equal([FirstAction, anotherAction], stage.Actions);

        // The trigger is complete already, so another hit does nothing.
        game.Wait(1);
        HitTrap(trapHitTwice);
        Assert.Equal([FirstAction, anotherAction], stage.Actions);

        void HitTrap(int trap) => Fire(FirstTrigger, trap);
    }

    [Fact]
    public void Level_actions_repeat_and_end_on_a_timer_that_stops_while_the_game_is_paused()
    {
        // The action repeats every second, and ends after 2.5 seconds.
        Load(
            [Trigger(FirstTrigger, neededEvents: 1)],
            [$"iID={FirstAction} iTriggerID={FirstTrigger} btAutoLoop=1 fLoopDelay=1 btAutoReset=1 fResetDelay=2.5"]
        );
        Fire(FirstTrigger);

        // The action has run once. An open message pauses the game, so it does not run again.
        var message = stage.MessageBox(KQ_MBType.NoneButton, strMSG: "", vKEYs: null);
        game.Wait(5);
        Assert.Single(stage.Actions);

        // The action runs again after one and two seconds, and ends after 2.5 seconds.
        stage.CloseUI(message);
        game.Wait(5);
        Assert.Equal(3, stage.Actions.Count);

        // So its trigger can start it again.
        Fire(FirstTrigger);
        Assert.Equal(4, stage.Actions.Count);
    }

    /// <summary>
    /// Usually, an action runs only once. A reset of triggers, or of anything unknown, does not change that.
    /// </summary>
    [Theory]
    [InlineData(AllActions, new[] { FirstAction, SecondAction })]
    [InlineData(SecondAndUnknownAction, new[] { SecondAction })]
    [InlineData(AllTriggers, new int[0])]
    [InlineData(UnknownKind, new int[0])]
    public void After_a_reset_of_all_or_certain_actions_these_can_run_again(string whatToReset, int[] expectedActions)
    {
        Load(
            [
                Trigger(FirstTrigger, neededEvents: 1),
                Trigger(SecondTrigger, neededEvents: 1),
                Trigger(ResetTrigger, neededEvents: 1),
            ],
            [
                $"iID={FirstAction} iTriggerID={FirstTrigger}",
                $"iID={SecondAction} iTriggerID={SecondTrigger}",
                $"iID={ResetAction} iTriggerID={ResetTrigger} btType=1 {whatToReset}",
            ]
        );

        // Run both actions, and then the reset.
        Fire(FirstTrigger);
        Fire(SecondTrigger);
        Fire(ResetTrigger);
        stage.Actions.Clear();

        // Now only the actions that were reset run again.
        Fire(FirstTrigger);
        Fire(SecondTrigger);

        Assert.Equal(expectedActions, stage.Actions);
    }

    /// <summary>The first two triggers need two events each. The reset comes after the first of them.</summary>
    [Theory]
    [InlineData(AllTriggers, new int[0])]
    [InlineData(OnlyFirstTrigger, new[] { SecondAction })]
    public void After_a_reset_of_all_or_certain_triggers_these_need_all_their_events_again(
        string whatToReset,
        int[] expectedActions
    )
    {
        Load(
            [
                Trigger(FirstTrigger, neededEvents: 2),
                Trigger(SecondTrigger, neededEvents: 2),
                Trigger(ResetTrigger, neededEvents: 1),
            ],
            [
                $"iID={FirstAction} iTriggerID={FirstTrigger}",
                $"iID={SecondAction} iTriggerID={SecondTrigger}",
                $"iID={ResetAction} iTriggerID={ResetTrigger} btType=1 {whatToReset}",
            ]
        );

        // Without the reset, both triggers would be complete in the end.
        Fire(FirstTrigger);
        Fire(SecondTrigger);
        Fire(ResetTrigger);
        Fire(FirstTrigger);
        Fire(SecondTrigger);

        Assert.Equal([ResetAction, .. expectedActions], stage.Actions);
    }

    [Fact]
    public void In_a_room_an_action_runs_and_ends_only_when_the_room_server_returns_its_record()
    {
        // The room knows the trigger and its action by these numbers.
        const long networkIdOfTrigger = 101_000_000;
        const long networkIdOfAction = 1_001_000_000;
        Load([Trigger(FirstTrigger, neededEvents: 1)], [$"iID={FirstAction} iTriggerID={FirstTrigger}"]);
        stage.IsShared = true;
        var script = stage.Owner.Add<ScriptInRoom>();

        // The client only sends records of the trigger and its action. The second event comes before the reply, and
        // sends nothing more.
        Fire(FirstTrigger);
        Fire(FirstTrigger);
        Assert.Equal([KQ_NetOBJType.Trigger, KQ_NetOBJType.Action], script.Room.Sent.Select(sent => sent.Type));
        Assert.Equal([networkIdOfTrigger, networkIdOfAction], script.Room.Sent.Select(sent => sent.Id));

        // The action runs when its record comes back from the room.
        Assert.Empty(stage.Actions);
        ReturnLastRecord();
        Assert.Equal([FirstAction], stage.Actions);

        // Until the room has confirmed the end of the action, it can't start again.
        script.ClearAction();
        Fire(FirstTrigger);
        Assert.Equal([FirstAction], stage.Actions);
        ReturnLastRecord();
        Fire(FirstTrigger);
        ReturnLastRecord();
        Assert.Equal([FirstAction, FirstAction], stage.Actions);

        void ReturnLastRecord() =>
            script.OnCC_ACTION((CC_ACTION)script.Room.Sent[^1].Record, stage, FirstAction, bRun: true);
    }

    /// <summary>Writes a trigger that is complete after a number of events.</summary>
    private static string Trigger(int id, int neededEvents) =>
        $"iID={id} btType=2 iTrapCount=1 iTrap0=0 iCount0={neededEvents}";

    private void Load(string[] triggers, string[] actions)
    {
        TestTables.LoadLevel((KQ_ChartType.Trigger, triggers), (KQ_ChartType.Action, actions));
        KQ_GameMGR.a_inst.a_vHostUI = stage;
    }

    /// <summary>Reports an event to a trigger.</summary>
    private void Fire(int trigger, int trap = 0) =>
        stage.OnTRIGGER(KQ_GameMGR.a_inst.GetData<KQ_TriggerData>(KQ_ChartType.Trigger, trigger), null, trap);

    private sealed class Stage : KQ_PlayUI
    {
        /// <summary>The actions that have run, by their IDs.</summary>
        public List<int> Actions { get; } = [];

        public bool IsShared { get; set; }

        public override bool a_bUseNET => IsShared;

        public override bool OnACTION(KQ_ActionBase? vAction, KQ_OBJBase? vHost)
        {
            bool isAccepted = base.OnACTION(vAction, vHost);
            if (isAccepted)
                Actions.Add(vAction!.a_vActionData.a_iID);
            return isAccepted;
        }
    }

    private sealed class ScriptInRoom : KQ_TriggerCtrl
    {
        public RecordingRoom Room { get; } = new();

        public override KQ_Session? CheckSession(GROUP_TYPE eType) => Room;
    }

    private sealed class RecordingRoom : KQ_Session
    {
        public List<(KQ_NetOBJType Type, long Id, CC_RECORD Record)> Sent { get; } = [];

        public override void SendCS_OBJACTION(KQ_NetOBJType eObjTYPE, long lObjID, CC_RECORD vCC) =>
            Sent.Add((eObjTYPE, lObjID, vCC));
    }
}
