namespace Orvane.Game.Tests;

/// <summary>
/// Tests the question whether players want to rate the game. It appears in the town after they have cleared a certain
/// stage, when nothing has happened for two seconds. They can answer now, later or never.
/// </summary>
public sealed class ReviewQuestionTests : IDisposable
{
    private const string Question = "text_key_ui_feedback_msg";
    private const string Now = "text_key_ui_ok";
    private const string Later = "text_key_ui_feedback_afterwards";
    private const string Never = "text_key_ui_feedback_donot";

    // A little longer than the question waits.
    private const float IdleSeconds = 2.3f;

    private readonly ScreenClient client = new(nameof(OptionsShowcase));

    public ReviewQuestionTests()
    {
        Settings.SaveLocalConfig(iVersion: 1);

        // This starts the manager that asks.
        _ = KQ_FeedbackMGR.a_inst;
    }

    private static KQ_ResMGR Settings => KQ_ResMGR.a_inst;

    private static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    private bool IsQuestionOpen => client.Popups == 1;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Players_are_asked_to_rate_the_game_once_they_have_cleared_a_certain_stage()
    {
        // The question appears only if nothing has happened for two seconds.
        client.Wait(IdleSeconds);
        Assert.False(IsQuestionOpen);

        ClearRequiredStage();
        client.Wait(IdleSeconds);
        Assert.True(IsQuestionOpen);
    }

    [Fact]
    public void Players_who_want_to_rate_the_game_now_or_never_are_not_asked_again()
    {
        ClearRequiredStage();

        // Both answers are saved as this value.
        Settings.a_eFeedbackFlag = KQ_FeedbackFlag.Complete;

        client.Wait(IdleSeconds);

        Assert.False(IsQuestionOpen);
    }

    [Theory]
    [InlineData(1.9, false)]
    [InlineData(2.1, true)]
    [InlineData(24.5, false)] // Whole days do not count.
    [InlineData(26.1, true)]
    [InlineData(-3, true)] // The player has changed to a world with an earlier time.
    public void Players_who_want_to_rate_the_game_later_are_asked_again_after_two_hours(
        double hoursSinceAnswer,
        bool isAsked
    )
    {
        Account.SetServerDateNow(new DateTime(2030, 5, 5));
        ClearRequiredStage();
        Settings.a_eFeedbackFlag = KQ_FeedbackFlag.AfterWards;
        Settings.a_dtFeedbackAfterWardsSec = Account.GetServerDateNow().AddHours(-hoursSinceAnswer);

        client.Wait(IdleSeconds);

        Assert.Equal(isAsked, IsQuestionOpen);
    }

    [Theory]
    [InlineData(Now, true, KQ_FeedbackFlag.Complete)]
    [InlineData(Later, false, KQ_FeedbackFlag.AfterWards)]
    [InlineData(Never, false, KQ_FeedbackFlag.Complete)]
    public void Each_answer_to_the_question_for_a_rating_closes_it_and_is_known_after_a_restart(
        string answer,
        bool opensStore,
        KQ_FeedbackFlag saved
    )
    {
        ClearRequiredStage();

        client.Answer(Question, answer);

        client.Wait(IdleSeconds);
        Assert.False(IsQuestionOpen);
        Assert.Equal(opensStore, client.OpenedPages.Count == 1);

        // The answer is in the settings file, which the game reads at its start.
        using var restartedGame = new GameClient(client.DataFolder);
        Assert.Equal(saved, Settings.a_eFeedbackFlag);

        // The game also remembers that the player has cleared the stage.
        Assert.Equal(1, Settings.a_iFeedbackStageClear3_7);
    }

    [Fact]
    public void Players_who_want_to_rate_the_game_later_are_asked_again_without_a_restart()
    {
        ClearRequiredStage();
        client.Answer(Question, Later);
        client.Wait(IdleSeconds);

        // Until then, the game checks the time in each frame, which must cause no garbage.
        Assert.Equal(0, client.BytesOfFrames());

        // Three hours pass. Two would be enough.
        Account.SetServerDateNow(Account.GetServerDateNow().AddHours(3));
        client.WaitForBox(Question);
    }

    [Fact]
    public void The_question_for_a_rating_waits_until_no_other_popup_is_open()
    {
        // The options are open.
        client.Screen.OpenOptionSettingMenu();
        ClearRequiredStage();
        client.Wait(IdleSeconds);
        Assert.Equal(1, client.Popups);
        Assert.True(client.Hides(Question));

        // When the screen opens again, the options are closed.
        client.GoTo("menu");
        client.WaitForBox(Question);
    }

    [Fact]
    public void The_question_for_a_rating_appears_only_in_the_town()
    {
        ClearRequiredStage();

        // This scene is not the town.
        client.GoTo("elsewhere");
        client.Wait(IdleSeconds);

        Assert.False(IsQuestionOpen);
    }

    [Fact]
    public void Players_who_had_cleared_the_stage_before_they_came_to_this_device_are_never_asked_for_a_rating()
    {
        SetResultOfStage(KQ_StageResult.NotBad);

        KQ_FeedbackMGR.a_inst.CheckAlreadyClearUser();

        // This is the same as if the player had answered.
        Assert.Equal(KQ_FeedbackFlag.Complete, Settings.a_eFeedbackFlag);
        Assert.Equal(1, Settings.a_iFeedbackStageClear3_7);
    }

    [Theory]
    [InlineData(KQ_StageResult.Failed, KQ_FeedbackFlag.DontTry)]
    [InlineData(KQ_StageResult.Perfect, KQ_FeedbackFlag.AfterWards)]
    public void Players_who_have_failed_in_the_stage_or_have_answered_later_can_still_be_asked_for_a_rating(
        KQ_StageResult result,
        KQ_FeedbackFlag answer
    )
    {
        SetResultOfStage(result);
        Settings.a_eFeedbackFlag = answer;

        KQ_FeedbackMGR.a_inst.CheckAlreadyClearUser();

        // Nothing has changed.
        Assert.Equal(answer, Settings.a_eFeedbackFlag);
        Assert.Equal(0, Settings.a_iFeedbackStageClear3_7);
    }

    [Fact]
    public void Another_player_on_the_same_device_is_not_asked_for_a_rating_before_they_have_cleared_the_stage()
    {
        ClearRequiredStage();

        // The player signs out, and another one uses the device.
        Settings.ForgetPlayer();

        client.Wait(IdleSeconds);
        Assert.False(IsQuestionOpen);
    }

    private static void ClearRequiredStage() => Settings.a_iFeedbackStageClear3_7 = 1;

    /// <summary>Sets the result that a hero of the account has in the stage after which the game asks.</summary>
    private static void SetResultOfStage(KQ_StageResult result)
    {
        const int Stage = 30700;
        TestTables.Fill(KQ_ChartType.Stage, $"iID={Stage}");
        Account.GetCharacterDB(btSlot: 1)!.GetStageDB(Stage)!.a_eResult = result;
    }
}
