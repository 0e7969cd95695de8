namespace Orvane.Game.Tests;

public sealed class ReviewQuestionTests : IDisposable
{
    private const string Question = "text_key_ui_feedback_msg";
    private const float Calm = 2.3f;

    private readonly ScreenClient client = new(nameof(OptionsShowcase));

    public ReviewQuestionTests()
    {
        Stored.SaveLocalConfig(1);
        _ = KQ_FeedbackMGR.a_inst;
    }

    private static KQ_ResMGR Stored => KQ_ResMGR.a_inst;

    private static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(0, KQ_FeedbackFlag.DontTry, 0, false)]
    [InlineData(0, KQ_FeedbackFlag.AfterWards, 5, false)]
    [InlineData(1, KQ_FeedbackFlag.DontTry, 0, true)]
    [InlineData(1, KQ_FeedbackFlag.Complete, 5, false)]
    [InlineData(1, KQ_FeedbackFlag.AfterWards, 1.9, false)]
    [InlineData(1, KQ_FeedbackFlag.AfterWards, 2.1, true)]
    [InlineData(1, KQ_FeedbackFlag.AfterWards, 24.5, false)]
    [InlineData(1, KQ_FeedbackFlag.AfterWards, 26.1, true)]
    [InlineData(1, KQ_FeedbackFlag.AfterWards, -3, true)]
    public void The_review_question_appears_once_when_it_is_due(
        int cleared,
        KQ_FeedbackFlag flag,
        double hoursSinceLater,
        bool asked
    )
    {
        Account.SetServerDateNow(new DateTime(2030, 5, 5));
        (Stored.a_iFeedbackStageClear3_7, Stored.a_eFeedbackFlag) = (cleared, flag);
        Stored.a_dtFeedbackAfterWardsSec = Account.GetServerDateNow().AddHours(-hoursSinceLater);
        client.Wait(Calm);
        Assert.Equal(asked ? 1 : 0, client.Popups);
    }

    [Theory]
    [InlineData("text_key_ui_ok", KQ_FeedbackFlag.Complete, 1)]
    [InlineData("text_key_ui_feedback_afterwards", KQ_FeedbackFlag.AfterWards, 0)]
    [InlineData("text_key_ui_feedback_donot", KQ_FeedbackFlag.Complete, 0)]
    public void The_answer_to_the_review_question_survives_a_restart(string answer, KQ_FeedbackFlag flag, int pages)
    {
        Stored.a_iFeedbackStageClear3_7 = 1;
        client.Answer(Question, answer);
        client.Wait(Calm);
        Assert.Equal((0, pages), (client.Popups, client.OpenedPages.Count));

        using var next = new GameClient(client.DataFolder);
        Assert.Equal((flag, 1), (Stored.a_eFeedbackFlag, Stored.a_iFeedbackStageClear3_7));
    }

    [Fact]
    public void Answering_later_repeats_the_review_question_after_a_few_hours()
    {
        Stored.a_iFeedbackStageClear3_7 = 1;
        client.Answer(Question, "text_key_ui_feedback_afterwards");
        client.Wait(Calm);
        Assert.Equal(0, client.BytesOfFrames());

        Account.SetServerDateNow(Account.GetServerDateNow().AddHours(3));
        client.WaitForBox(Question);
    }

    [Fact]
    public void The_review_question_waits_until_no_other_popup_is_open()
    {
        client.Screen.OpenOptionSettingMenu();
        Stored.a_iFeedbackStageClear3_7 = 1;
        client.Wait(Calm);
        Assert.Equal(1, client.Popups);

        client.GoTo("elsewhere");
        client.Wait(Calm);
        Assert.Equal(0, client.Popups);

        client.GoTo("menu");
        client.WaitForBox(Question);
    }

    [Theory]
    [InlineData(KQ_StageResult.NotBad, KQ_FeedbackFlag.DontTry, KQ_FeedbackFlag.Complete)]
    [InlineData(KQ_StageResult.Failed, KQ_FeedbackFlag.DontTry, KQ_FeedbackFlag.DontTry)]
    [InlineData(KQ_StageResult.Perfect, KQ_FeedbackFlag.AfterWards, KQ_FeedbackFlag.AfterWards)]
    public void Players_who_already_cleared_the_stage_are_not_asked_for_a_review(
        KQ_StageResult result,
        KQ_FeedbackFlag before,
        KQ_FeedbackFlag after
    )
    {
        TestTables.Fill(KQ_ChartType.Stage, "iID=30700");
        Account.GetCharacterDB(1)!.GetStageDB(30700)!.a_eResult = result;
        Stored.a_eFeedbackFlag = before;

        KQ_FeedbackMGR.a_inst.CheckAlreadyClearUser();
        Assert.Equal((after, before == after ? 0 : 1), (Stored.a_eFeedbackFlag, Stored.a_iFeedbackStageClear3_7));
    }

    [Fact]
    public void Another_player_on_the_same_machine_is_not_asked_before_reaching_that_stage()
    {
        Stored.a_iFeedbackStageClear3_7 = 1;
        Stored.ForgetPlayer();
        client.Wait(Calm);
        Assert.Equal(0, client.Popups);
    }
}
