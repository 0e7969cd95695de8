using Orvane.Content;

namespace Orvane.Tools.Tests;

public class MisclickGuardCheckTests
{
    private const string Answer = """<button id="x" click="#x.SendAction()"><KQ_RTDuelAcceptCtrl /></button>""";

    [Theory]
    [InlineData("""<button id="x" text="Buy"><sprite sprite="icon_odin" /></button>""", "costs odin")]
    [InlineData(Answer, "calls SendAction")]
    [InlineData("""<button id="x" text="Buy"><MisclickGuard /><sprite sprite="icon_odin" /></button>""", null)]
    [InlineData($"<object><MisclickGuard />{Answer}</object>", null)]
    [InlineData("""<button id="x" style="row"><sprite sprite="icon_odin" /></button>""", null)]
    [InlineData("""<button id="x" text="Close" />""", null)]
    public void A_button_that_costs_odin_or_cannot_be_undone_needs_a_misclick_guard(string button, string? finding)
    {
        using var game = new TestClient();

        var faults = MisclickGuardCheck.FindMistakes(game.Make($"<ui>{button}</ui>")).ToList();

        Assert.Equal(finding == null ? 0 : 1, faults.Count);
        Assert.All(faults, fault => Assert.Contains(finding!, fault));
    }
}
