namespace Orvane.Scenarios;

public sealed class ChatTypingScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Enter_sends_the_chat_line_and_does_not_accept_a_challenge_that_has_just_appeared(bool duel)
    {
        var (ada, bo) = (scenario.StartInTown("Ada", 30), scenario.StartInTown("Bo", 30));
        bo.WaitFor(() => bo.Town.a_vDicCHARs.Count == 2);
        long target = ada.Account.a_lSerialNO;
        ada.Tap("chat");
        ada.Wait(0.3f);
        ada.Type("Hello ");
        if (duel)
            bo.Town.a_vTopMenu!.SendCS_RTDuel_Invite(target);
        else
            bo.EnterStage(StageIds.Trial).Room.SendCS_FRIENDINVITE_REQ(target);
        string question = duel ? "challenges you" : "invites you";
        ada.WaitForText(question);
        ada.Type("there");
        ada.Picture("question");
        ada.Press(Key.Enter);
        ada.WaitFor(() => ada.Widget("lines").FindAll<Label>().Any(line => line.PlainText == "Hello there"));
        Assert.True(ada.Shows(question));
    }
}
