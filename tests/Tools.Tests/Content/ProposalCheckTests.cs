using Orvane.Content;

namespace Orvane.Tools.Tests;

public class ProposalCheckTests
{
    private const string Answer = """<button id="x" click="#x.SendAction()"><KQ_RTDuelAcceptCtrl /></button>""";

    [Theory]
    [InlineData("""<button id="x" text="Buy"><sprite sprite="icon_odin" /></button>""", "costs odin")]
    [InlineData(Answer, "calls SendAction")]
    [InlineData("""<button id="x" text="Buy"><Proposal IsRepeat="true" /><sprite sprite="icon_odin" /></button>""", null)]
    [InlineData($"<object><Proposal />{Answer}</object>", null)]
    [InlineData("""<button id="x" style="row"><sprite sprite="icon_odin" /></button>""", null)]
    [InlineData("""<button id="x" text="Close" />""", null)]
    public void A_button_that_costs_odin_or_is_final_has_to_be_a_proposal(string button, string? finding)
    {
        using var game = new TestClient();

        var faults = ProposalCheck.Faults(game.Make($"<ui>{button}</ui>")).ToList();

        Assert.Equal(finding == null ? 0 : 1, faults.Count);
        Assert.All(faults, fault => Assert.Contains(finding!, fault));
    }
}
