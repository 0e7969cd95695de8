namespace Orvane.Game.Tests;

/// <summary>
/// Tests the question whether players want to rate the game. It appears on the world map or in the town after they have
/// cleared a certain stage, when nothing has happened for two seconds. They can answer now, later or never.
/// </summary>
public sealed class ReviewQuestionTests : IDisposable
{
    private const string Question = "text_key_ui_feedback_msg";
    private const string Now = "text_key_ui_ok";
    private const string Later = "text_key_ui_feedback_afterwards";
    private const string Never = "text_key_ui_feedback_donot";

    // What the game saves for these answers.
    private const KQ_FeedbackFlag NotAskedYet = KQ_FeedbackFlag.DontTry;
    private const KQ_FeedbackFlag AskLater = KQ_FeedbackFlag.AfterWards;
    private const KQ_FeedbackFlag NowOrNever = KQ_FeedbackFlag.Complete;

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

    private static bool IsStageMarkedAsCleared => Settings.a_iFeedbackStageClear3_7 == 1;

    private bool IsQuestionOpen => client.OpenPopupCount == 1;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Players_are_asked_to_rate_the_game_once_they_have_cleared_a_certain_stage()
    {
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

        // The game saves the same value for both answers.
        Settings.a_eFeedbackFlag = NowOrNever;

        client.Wait(IdleSeconds);

        Assert.False(IsQuestionOpen);
    }

    [Theory]
    [InlineData(1.9, false)]
    [InlineData(2.1, true)]
    public void Players_who_want_to_rate_the_game_later_are_asked_again_after_two_hours(
        double hoursSinceAnswer,
        bool isAsked
    )
    {
        ClearRequiredStage();
        SaveAnswerLater(hoursSinceAnswer);

        client.Wait(IdleSeconds);

        Assert.Equal(isAsked, IsQuestionOpen);
    }

    /// <summary>The game does not count whole days, so it treats 24.5 hours like half an hour.</summary>
    [Theory]
    [InlineData(24 + 0.5, false)]
    [InlineData(24 + 2.1, true)]
    public void On_the_next_day_players_are_not_asked_in_the_two_hours_after_the_time_of_their_answer_either(
        double hoursSinceAnswer,
        bool isAsked
    )
    {
        ClearRequiredStage();
        SaveAnswerLater(hoursSinceAnswer);

        client.Wait(IdleSeconds);

        Assert.Equal(isAsked, IsQuestionOpen);
    }

    /// <summary>Usually, these players are asked again after two hours. But each server has its own clock.</summary>
    [Fact]
    public void Players_who_want_to_rate_the_game_later_are_asked_at_once_if_their_answer_is_hours_in_the_future()
    {
        ClearRequiredStage();

        // The player answered on another server, whose clock is three hours ahead of this one.
        SaveAnswerLater(hoursSinceAnswer: -3);

        client.Wait(IdleSeconds);

        Assert.True(IsQuestionOpen);
    }

    [Theory]
    [InlineData(Now, NowOrNever)]
    [InlineData(Later, AskLater)]
    [InlineData(Never, NowOrNever)]
    public void Every_answer_to_the_question_for_a_rating_closes_it_and_is_saved(
        string answer,
        KQ_FeedbackFlag savedAnswer
    )
    {
        ClearRequiredStage();

        client.AnswerMessageBox(Question, answer);

        client.Wait(IdleSeconds);
        Assert.False(IsQuestionOpen);

        // After a restart, the game still knows the answer, and that the player has cleared the stage.
        using var restartedGame = new GameClient(client.DataFolder);
        Assert.Equal(savedAnswer, Settings.a_eFeedbackFlag);
        Assert.True(IsStageMarkedAsCleared);
    }

    [Theory]
    [InlineData(Now, 1)]
    [InlineData(Later, 0)]
    [InlineData(Never, 0)]
    public void Only_players_who_want_to_rate_the_game_now_get_to_its_page_in_the_store(string answer, int openedPages)
    {
        ClearRequiredStage();

        client.AnswerMessageBox(Question, answer);

        Assert.Equal(openedPages, client.OpenedPages.Count);
    }

    [Fact]
    public void Players_who_want_to_rate_the_game_later_are_asked_again_without_a_restart()
    {
        ClearRequiredStage();
        client.AnswerMessageBox(Question, Later);
        client.Wait(IdleSeconds);
        Assert.False(IsQuestionOpen);

        // Three hours pass. Two would be enough.
        Account.SetServerDateNow(Account.GetServerDateNow().AddHours(3));

        client.WaitForMessageBox(Question);
    }

    /// <summary>Until the game can ask again, it checks the time in each frame.</summary>
    [Fact]
    public void Waiting_to_ask_for_a_rating_again_causes_no_garbage()
    {
        ClearRequiredStage();
        client.AnswerMessageBox(Question, Later);
        client.Wait(IdleSeconds);

        Assert.Equal(0, client.BytesAllocatedInFrames());
    }

    [Fact]
    public void The_question_for_a_rating_waits_until_no_other_popup_is_open()
    {
        // The options are open.
        client.Screen.OpenOptionSettingMenu();
        ClearRequiredStage();
        client.Wait(IdleSeconds);
        Assert.Equal(1, client.OpenPopupCount);
        Assert.True(client.IsTextAbsent(Question));

        // When the screen opens again, the options are closed.
        client.GoTo("menu");
        client.WaitForMessageBox(Question);
    }

    [Fact]
    public void The_question_for_a_rating_appears_only_in_the_town_and_on_the_map()
    {
        ClearRequiredStage();

        // This scene is neither of them.
        client.GoTo("without_menu");
        client.Wait(IdleSeconds);

        Assert.False(IsQuestionOpen);
    }

    /// <summary>It doesn't matter whether they have cleared the stage on this device or on another one.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Players_who_come_to_the_town_before_they_are_asked_for_a_rating_are_never_asked(bool haveClearedItHere)
    {
        // This is the worst result with which a stage counts as cleared.
        SetResultOfRequiredStage(KQ_StageResult.NotBad);
        Settings.a_iFeedbackStageClear3_7 = haveClearedItHere ? 1 : 0;

        // The game calls this when a player arrives in the town.
        KQ_FeedbackMGR.a_inst.CheckAlreadyClearUser();

        // The game treats these players like those who have answered already.
        Assert.Equal(NowOrNever, Settings.a_eFeedbackFlag);
        Assert.True(IsStageMarkedAsCleared);
    }

    [Fact]
    public void Players_who_have_only_failed_in_the_stage_can_still_be_asked_for_a_rating()
    {
        SetResultOfRequiredStage(KQ_StageResult.Failed);
        Settings.a_eFeedbackFlag = NotAskedYet;

        KQ_FeedbackMGR.a_inst.CheckAlreadyClearUser();

        Assert.Equal(NotAskedYet, Settings.a_eFeedbackFlag);
        Assert.False(IsStageMarkedAsCleared);
    }

    [Fact]
    public void Players_who_want_to_rate_the_game_later_can_still_be_asked_after_they_have_signed_in_again()
    {
        SetResultOfRequiredStage(KQ_StageResult.Perfect);
        Settings.a_eFeedbackFlag = AskLater;

        // Players who have cleared the stage are usually not asked in town. But this player has already been asked, and
        // the answer still counts.
        KQ_FeedbackMGR.a_inst.CheckAlreadyClearUser();

        Assert.Equal(AskLater, Settings.a_eFeedbackFlag);

        // Signing in marks the stage as cleared only for players who are never asked.
        Assert.False(IsStageMarkedAsCleared);
    }

    private static void ClearRequiredStage() => Settings.a_iFeedbackStageClear3_7 = 1;

    /// <summary>Saves the answer "later", as if the player had given it some hours ago.</summary>
    private static void SaveAnswerLater(double hoursSinceAnswer)
    {
        var now = new DateTime(2030, 5, 5);
        Account.SetServerDateNow(now);
        Settings.a_eFeedbackFlag = AskLater;
        Settings.a_dtFeedbackAfterWardsSec = now.AddHours(-hoursSinceAnswer);
    }

    /// <summary>Sets the result that a hero of the account has in the stage after which the game asks.</summary>
    private static void SetResultOfRequiredStage(KQ_StageResult result)
    {
        const int Stage = 30700;
        TestTables.ReplaceTable(KQ_ChartType.Stage, $"iID={Stage}");
        Account.GetCharacterDB(btSlot: 1)!.GetStageDB(Stage)!.a_eResult = result;
    }
}
