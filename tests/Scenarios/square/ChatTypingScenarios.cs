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
    }

    public void Dispose() => scenario.Dispose();

    /// <summary>Usually, Enter accepts a challenge to a duel.</summary>
    [Fact]
    public void Enter_sends_the_chat_line_and_does_not_accept_a_challenge_that_has_just_appeared()
    {
        // Bo challenges Ada to a duel while she is writing.
        ada.OpenChat();
        ada.Type("Hello ");
        bo.ChallengeToDuel(ada);
        ada.WaitForText("challenges you");

        ada.Type("there");
        ada.Picture("challenge");
        ada.Press(Key.Enter);

        ada.WaitFor(() => ada.ChatLines.Contains("Hello there"));
        Assert.True(ada.Shows("challenges you"));
    }

    /// <summary>Usually, Enter accepts an invitation to a fight.</summary>
    [Fact]
    public void Enter_sends_the_chat_line_and_does_not_accept_an_invitation_that_has_just_appeared()
    {
        // Bo invites Ada to his fight while she is writing.
        ada.OpenChat();
        ada.Type("Hello ");
        bo.EnterStage(StageIds.Trial).InviteToFight(ada);
        ada.WaitForText("invites you");

        ada.Type("there");
        ada.Picture("invitation");
        ada.Press(Key.Enter);

        ada.WaitFor(() => ada.ChatLines.Contains("Hello there"));
        Assert.True(ada.Shows("invites you"));
    }
}
