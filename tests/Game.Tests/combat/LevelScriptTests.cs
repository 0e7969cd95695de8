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

    // The IDs by which a room knows the first trigger and its action.
    private const long RoomIdOfTrigger = 101_000_000;
    private const long RoomIdOfAction = 1_001_000_000;

    // What a reset, which is an action of type 1, applies to. The first parameter is 0 for triggers and 1 for actions,
    // the others are their IDs. Without IDs, it applies to all.
    private const string AllTriggers = "iParamCount=1 iParam0=0";
    private const string OnlyFirstTrigger = "iParamCount=2 iParam0=0 iParam1=1";
    private const string AllActions = "iParamCount=1 iParam0=1";
    private const string SecondActionAndUnknownId = "iParamCount=3 iParam0=1 iParam1=20 iParam2=99";
    private const string NeitherTriggersNorActions = "iParamCount=1 iParam0=2";

    private readonly GameClient game = new();
    private readonly Stage stage = new SceneObject("stage").Add<Stage>();

    public void Dispose() => game.Dispose();

    /// <summary>A trigger counts the hits on certain traps, and then runs its actions.</summary>
    [Fact]
    public void A_trigger_runs_its_actions_when_each_of_its_traps_is_hit_often_enough()
    {
        const int needsTwoHits = 3;
        const int needsOneHit = 4;
        const int otherTrap = 5;
        Load(
            [$"iID={FirstTrigger} iTrapCount=2 iTrap0={needsTwoHits} iCount0=2 iTrap1={needsOneHit} iCount1=1"],
            [Action(FirstAction, startedBy: FirstTrigger), Action(SecondAction, startedBy: FirstTrigger)]
        );

        HitTrap(needsOneHit);
        HitTrap(needsOneHit);
        HitTrap(needsTwoHits);
        HitTrap(otherTrap);
        Assert.Empty(stage.Actions);

        HitTrap(needsTwoHits);
        Assert.Equal([FirstAction, SecondAction], stage.Actions);

        // Now the trigger is complete, so a later hit does nothing.
        game.Wait(1);
        HitTrap(needsTwoHits);
        Assert.Equal([FirstAction, SecondAction], stage.Actions);

        void HitTrap(int trap) => Fire(FirstTrigger, trap);
    }

    /// <summary>An action of a level can repeat itself, and end after some time.</summary>
    [Fact]
    public void Level_actions_repeat_and_end_on_a_timer_that_stops_while_the_game_is_paused()
    {
        const string repeatsEverySecond = "btAutoLoop=1 fLoopDelay=1";
        const string endsAfterTwoAndAHalfSeconds = "btAutoReset=1 fResetDelay=2.5";
        Load(
            [Trigger(FirstTrigger, neededEvents: 1)],
            [$"{Action(FirstAction, startedBy: FirstTrigger)} {repeatsEverySecond} {endsAfterTwoAndAHalfSeconds}"]
        );

        // The action runs at once. Then an open message pauses the game.
        Fire(FirstTrigger);
        var message = stage.MessageBox(KQ_MBType.NoneButton, strMSG: "", vKEYs: null);
        game.Wait(5);
        Assert.Single(stage.Actions);

        // Without the message, the action runs again after one second and after two seconds. Then it ends.
        stage.CloseUI(message);
        game.Wait(5);
        Assert.Equal(3, stage.Actions.Count);

        // Now its trigger can start it again.
        Fire(FirstTrigger);
        Assert.Equal(4, stage.Actions.Count);
    }

    [Theory]
    [InlineData(AllActions, new[] { FirstAction, SecondAction })]
    [InlineData(SecondActionAndUnknownId, new[] { SecondAction })] // The unknown ID is ignored.
    [InlineData(AllTriggers, new int[0])] // This does not reset actions.
    [InlineData(NeitherTriggersNorActions, new int[0])]
    public void Actions_can_run_again_after_they_are_reset(string whatToReset, int[] actionsThatRunAgain)
    {
        LoadTwoActionsAndReset(whatToReset, eventsPerAction: 1);
        Fire(FirstTrigger);
        Fire(SecondTrigger);
        Assert.Equal([FirstAction, SecondAction], stage.Actions);

        // Reset what the row names, and clear the list of the actions that have run.
        Fire(ResetTrigger);
        stage.Actions.Clear();

        // Only an action that was reset runs again.
        Fire(FirstTrigger);
        Fire(SecondTrigger);
        Assert.Equal(actionsThatRunAgain, stage.Actions);
    }

    /// <summary>Here, each trigger runs its action after two events.</summary>
    [Theory]
    [InlineData(AllTriggers, new int[0])]
    [InlineData(OnlyFirstTrigger, new[] { SecondAction })]
    public void Triggers_need_all_their_events_again_after_they_are_reset(string whatToReset, int[] actionsThatRun)
    {
        LoadTwoActionsAndReset(whatToReset, eventsPerAction: 2);

        // One event is not enough for these triggers.
        Fire(FirstTrigger);
        Fire(SecondTrigger);

        // The reset is an action, too.
        Fire(ResetTrigger);
        Assert.Equal([ResetAction], stage.Actions);
        stage.Actions.Clear();

        // This is the second event, but for a trigger that was reset it is the first event again.
        Fire(FirstTrigger);
        Fire(SecondTrigger);
        Assert.Equal(actionsThatRun, stage.Actions);
    }

    /// <summary>
    /// In a room, all players must see the same. So a client first sends a record of what happens, and the room server
    /// returns it to all clients.
    /// </summary>
    [Fact]
    public void In_a_room_an_action_runs_only_when_the_room_server_returns_its_record()
    {
        var script = LoadScriptInRoom();

        // The first event sends two records: one of the trigger, and one of the action that it starts. The second event
        // comes before the reply of the room server, so it sends nothing more.
        Fire(FirstTrigger);
        Fire(FirstTrigger);
        Assert.Equal([KQ_NetOBJType.Trigger, KQ_NetOBJType.Action], script.Room.Sent.Select(sent => sent.Type));
        Assert.Equal([RoomIdOfTrigger, RoomIdOfAction], script.Room.Sent.Select(sent => sent.Id));
        Assert.Empty(stage.Actions);

        ReturnLastRecord(script);
        Assert.Equal([FirstAction], stage.Actions);
    }

    /// <summary>In a room, the start and the end of an action are records that the room server must return.</summary>
    [Fact]
    public void In_a_room_an_action_can_start_again_only_when_the_room_server_has_confirmed_its_end()
    {
        var script = LoadScriptInRoom();
        Fire(FirstTrigger);
        ReturnLastRecord(script);
        Assert.Equal([FirstAction], stage.Actions);

        // When the action ends, the client sends a record of that. The room server has not returned it yet, so the next
        // event sends nothing.
        script.ClearAction();
        Fire(FirstTrigger);
        Assert.Equal([FirstAction], stage.Actions);

        // Now the room server returns the record of the end, so the action can start again.
        ReturnLastRecord(script);
        Fire(FirstTrigger);
        ReturnLastRecord(script);
        Assert.Equal([FirstAction, FirstAction], stage.Actions);
    }

    /// <summary>Writes a trigger that is complete after a number of events.</summary>
    private static string Trigger(int id, int neededEvents) =>
        $"iID={id} btType=2 iTrapCount=1 iTrap0=0 iCount0={neededEvents}";

    /// <summary>Writes an action that runs when a trigger is complete.</summary>
    private static string Action(int id, int startedBy) => $"iID={id} iTriggerID={startedBy}";

    /// <summary>Loads two triggers with an action each, and a third trigger, which resets something.</summary>
    private void LoadTwoActionsAndReset(string whatToReset, int eventsPerAction) =>
        Load(
            [
                Trigger(FirstTrigger, eventsPerAction),
                Trigger(SecondTrigger, eventsPerAction),
                Trigger(ResetTrigger, neededEvents: 1),
            ],
            [
                Action(FirstAction, startedBy: FirstTrigger),
                Action(SecondAction, startedBy: SecondTrigger),
                $"{Action(ResetAction, startedBy: ResetTrigger)} btType=1 {whatToReset}",
            ]
        );

    /// <summary>Loads a trigger with an action, in a stage that the player shares with others.</summary>
    private ScriptInRoom LoadScriptInRoom()
    {
        Load([Trigger(FirstTrigger, neededEvents: 1)], [Action(FirstAction, startedBy: FirstTrigger)]);
        stage.IsShared = true;
        return stage.Owner.Add<ScriptInRoom>();
    }

    private void ReturnLastRecord(ScriptInRoom script) =>
        script.OnCC_ACTION((CC_ACTION)script.Room.Sent[^1].Record, stage, FirstAction, bRun: true);

    private void Load(string[] triggers, string[] actions)
    {
        TestTables.LoadLevel((KQ_ChartType.Trigger, triggers), (KQ_ChartType.Action, actions));
        KQ_GameMGR.a_inst.a_vHostUI = stage;
    }

    /// <summary>Reports an event to a trigger.</summary>
    private void Fire(int trigger, int trap = 0) =>
        stage.OnTRIGGER(KQ_GameMGR.a_inst.GetData<KQ_TriggerData>(KQ_ChartType.Trigger, trigger), vHost: null, trap);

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
