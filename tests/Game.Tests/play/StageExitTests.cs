using static Orvane.Game.KQ_StageType;

namespace Orvane.Game.Tests;

/// <summary>Tests what happens when a player leaves a stage from the pause menu.</summary>
public sealed class StageExitTests
{
    // The scenes to which the player returns.
    private const string Map = "ui_scene_stage";
    private const string Town = "ui_castle_town01";
    private const string Guild = "ui_scene_guild";

    private const KQ_StageType Adventure = mission;
    private const KQ_StageType Tower = kaya;
    private const KQ_StageType Trial = subjugate;

    /// <summary>The service has several web calls for earnings, each for some of the modes.</summary>
    [Theory]
    [InlineData(Adventure, "kq_stage_result", Map)]
    [InlineData(daily, "kq_pve_stage_result", Map)]
    [InlineData(Tower, "kq_pve_stage_result", Map)]
    [InlineData(raid, "kq_pve_stage_result", Map)]
    [InlineData(territory, "kq_guild_territory_result", Guild)]
    [InlineData(Trial, "kq_save_stageresource_result", Map)]
    [InlineData(battlefield, "kq_save_stageresource_result", Map)]
    [InlineData(realtimeraid, "kq_save_stageresource_result", Map)]
    [InlineData(freefight, "kq_stage_result", Map)]
    public void Leaving_a_stage_saves_the_earnings_with_the_web_call_for_its_mode_and_opens_the_next_scene(
        KQ_StageType type,
        string expectedCall,
        string expectedScene
    )
    {
        using var game = LeaveStage(type);

        Assert.Equal([expectedCall], CallsThatSaveEarnings(game));
        Assert.Equal(expectedScene, Scenes.Current);
    }

    [Theory]
    [InlineData(arena, Town)]
    [InlineData(plunder, Town)]
    [InlineData(duel, Map)]
    [InlineData(realtimeduel, Town)]
    [InlineData(melee, Town)]
    public void Modes_without_earnings_save_nothing_and_lead_to_the_next_scene(KQ_StageType type, string expectedScene)
    {
        using var game = LeaveStage(type);

        Assert.Empty(CallsThatSaveEarnings(game));
        Assert.Equal(expectedScene, Scenes.Current);
    }

    private static IEnumerable<string> CallsThatSaveEarnings(StageClient game) =>
        game.Calls.Where(call => call.EndsWith("_result"));

    /// <summary>Starts a stage and leaves it from the pause menu.</summary>
    private static StageClient LeaveStage(KQ_StageType type)
    {
        bool isShared = type is subjugate or battlefield or plunder or >= realtimeduel;
        var game = new StageClient(type, $"btUseNET={(isShared ? 1 : 0)}");

        // Open the pause menu.
        game.Stage.ResetResultWindow(bNetworkFail: false, bSuccess: true, bPause: true, bDieUI: false);
        game.AnswerCalls();

        // The player chooses to leave.
        game.Stage.a_vResultUI!.OnExit();
        game.Step();

        // Players who fight against others have to wait for a moment. In the adventure, the game asks first.
        Assert.Equal(type is battlefield or plunder, game.Find("popup_channel_waiting") != null);
        Assert.Equal(type is mission, game.Find("popup_msgbox") != null);
        if (type is mission)
            game.Tap(Localization.Get("text_key_ui_quit"));

        game.WaitFor(() => Scenes.Current != "stage_fields", secondsPerFrame: 0.25f);
        return game;
    }
}
