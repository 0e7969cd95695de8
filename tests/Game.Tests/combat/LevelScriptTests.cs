namespace Orvane.Game.Tests;

public sealed class LevelScriptTests : IDisposable
{
    private readonly GameClient game = new();
    private readonly Stage stage = new SceneObject("stage").Add<Stage>();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_trigger_runs_its_actions_once_after_every_trap_is_hit_often_enough()
    {
        Load(
            ["iID=1 iTrapCount=2 iTrap0=3 iCount0=2 iTrap1=4 iCount1=1"],
            ["iID=10 iTriggerID=1", "iID=11 iTriggerID=1"]
        );
        Array.ForEach([3, 3, 3, 5], trap => Fire(1, trap));
        Assert.Empty(stage.Done);

        Fire(1, 4);
        game.Wait(1);
        Fire(1, 3);
        Assert.Equal([10, 11], stage.Done);
    }

    [Fact]
    public void Level_actions_repeat_and_end_on_a_timer_that_stops_while_the_game_is_paused()
    {
        Load([Needing(1, hits: 1)], ["iID=10 iTriggerID=1 btAutoLoop=1 fLoopDelay=1 btAutoReset=1 fResetDelay=2.5"]);
        Fire(1);
        var box = stage.MessageBox(KQ_MBType.NoneButton, "", null);
        game.Wait(5);
        Assert.Single(stage.Done);

        stage.CloseUI(box);
        game.Wait(5);
        Assert.Equal(3, stage.Done.Count);
        Fire(1);
        Assert.Equal(4, stage.Done.Count);
    }

    [Theory]
    [InlineData("iParamCount=1 iParam0=1", new[] { 10, 20 })]
    [InlineData("iParamCount=3 iParam0=1 iParam1=20 iParam2=99", new[] { 20 })]
    [InlineData("iParamCount=1 iParam0=0", new int[0])]
    [InlineData("iParamCount=1 iParam0=2", new int[0])]
    public void A_reset_action_lets_the_listed_actions_run_again(string parameters, int[] again)
    {
        Load(
            [Needing(1, hits: 1), Needing(2, hits: 1), Needing(3, hits: 1)],
            ["iID=10 iTriggerID=1", "iID=20 iTriggerID=2", $"iID=30 iTriggerID=3 btType=1 {parameters}"]
        );
        Array.ForEach([1, 2, 3], trigger => Fire(trigger));
        stage.Done.Clear();
        Array.ForEach([1, 2], trigger => Fire(trigger));

        Assert.Equal(again, stage.Done);
    }

    [Theory]
    [InlineData("iParamCount=1 iParam0=0", new int[0])]
    [InlineData("iParamCount=2 iParam0=0 iParam1=1", new[] { 20 })]
    public void A_reset_action_restarts_the_hit_counts_of_the_listed_triggers(string parameters, int[] completed)
    {
        Load(
            [Needing(1, hits: 2), Needing(2, hits: 2), Needing(3, hits: 1)],
            ["iID=10 iTriggerID=1", "iID=20 iTriggerID=2", $"iID=30 iTriggerID=3 btType=1 {parameters}"]
        );
        Array.ForEach([1, 2, 3, 1, 2], trigger => Fire(trigger));

        Assert.Equal([30, .. completed], stage.Done);
    }

    [Fact]
    public void Actions_in_a_room_run_and_end_only_when_the_room_server_returns_their_record()
    {
        Load([Needing(1, hits: 1)], ["iID=10 iTriggerID=1"]);
        stage.IsShared = true;
        var script = stage.Owner.Add<ScriptInRoom>();
        Fire(1);
        Fire(1);
        Assert.Equal(
            [(KQ_NetOBJType.Trigger, 101_000_000), (KQ_NetOBJType.Action, 1_001_000_000)],
            script.Room.Sent.Select(sent => sent.To)
        );
        Assert.Empty(stage.Done);

        Echo();
        script.ClearAction();
        Fire(1);
        Assert.Equal([10], stage.Done);
        Echo();
        Fire(1);
        Echo();
        Assert.Equal([10, 10], stage.Done);

        void Echo() => script.OnCC_ACTION((CC_ACTION)script.Room.Sent[^1].Record, stage, 10, bRun: true);
    }

    private static string Needing(int trigger, int hits) =>
        $"iID={trigger} btType=2 iTrapCount=1 iTrap0=0 iCount0={hits}";

    private void Load(string[] triggers, string[] actions)
    {
        TestTables.LoadLevel((KQ_ChartType.Trigger, triggers), (KQ_ChartType.Action, actions));
        KQ_GameMGR.a_inst.a_vHostUI = stage;
    }

    private void Fire(int trigger, int trap = 0) =>
        stage.OnTRIGGER(KQ_GameMGR.a_inst.GetData<KQ_TriggerData>(KQ_ChartType.Trigger, trigger), null, trap);

    private sealed class Stage : KQ_PlayUI
    {
        public List<int> Done { get; } = [];

        public bool IsShared { get; set; }

        public override bool a_bUseNET => IsShared;

        public override bool OnACTION(KQ_ActionBase? vAction, KQ_OBJBase? vHost)
        {
            bool accepted = base.OnACTION(vAction, vHost);
            if (accepted)
                Done.Add(vAction!.a_vActionData.a_iID);
            return accepted;
        }
    }

    private sealed class ScriptInRoom : KQ_TriggerCtrl
    {
        public RecordingRoom Room { get; } = new();

        public override KQ_Session? CheckSession(GROUP_TYPE eType) => Room;
    }

    private sealed class RecordingRoom : KQ_Session
    {
        public List<((KQ_NetOBJType, long) To, CC_RECORD Record)> Sent { get; } = [];

        public override void SendCS_OBJACTION(KQ_NetOBJType eObjTYPE, long lObjID, CC_RECORD vCC) =>
            Sent.Add(((eObjTYPE, lObjID), vCC));
    }
}
