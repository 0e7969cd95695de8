namespace Orvane.Scenarios;

/// <summary>
/// Tests questions that appear while the player is writing in the chat. Enter must send the line, and not accept what
/// the player has not read yet.
/// </summary>
public sealed class ChatTypingScenarios : IDisposable
{
    private readonly Scenario scenario = new();
    private readonly Player ada;
    private readonly Player bo;

    public ChatTypingScenarios()
    {
        ada = scenario.StartInTown("Ada", level: 30);
        bo = scenario.StartInTown("Bo", level: 30);
        bo.WaitFor(() => bo.Town.a_vDicCHARs.Count == 2);
        ada.OpenChat();
        ada.Type("Hello ");
    }

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Enter_sends_the_chat_line_and_does_not_accept_a_challenge_that_has_just_appeared()
    {
        // Ada is in the middle of a line when Bo challenges her to a duel.
        bo.Challenge(ada);

        // She goes on writing, and presses Enter. The question is still open after that.
        AssertEnterOnlySendsLine(question: "challenges you");
    }

    [Fact]
    public void Enter_sends_the_chat_line_and_does_not_accept_an_invitation_that_has_just_appeared()
    {
        // Ada is in the middle of a line when Bo invites her to a trial.
        bo.EnterStage(StageIds.Trial).InviteToFight(ada);

        // She goes on writing, and presses Enter. The question is still open after that.
        AssertEnterOnlySendsLine(question: "invites you");
    }

    private void AssertEnterOnlySendsLine(string question)
    {
        ada.WaitForText(question);
        ada.Type("there");
        ada.Picture("question");

        ada.Press(Key.Enter);

        ada.WaitFor(() => ada.ChatLines.Contains("Hello there"));
        Assert.True(ada.Shows(question));
    }
}
