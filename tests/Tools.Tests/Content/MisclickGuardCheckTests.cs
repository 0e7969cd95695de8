using Orvane.Content;

namespace Orvane.Tools.Tests;

/// <summary>
/// The build checks that players cannot press a button by mistake if it costs odin or cannot be undone.
/// </summary>
public class MisclickGuardCheckTests
{
    private const string DuelAcceptButton =
        """<button id="x" click="#x.SendAction()"><KQ_RTDuelAcceptCtrl /></button>""";

    /// <summary>A misclick guard ignores clicks that the player probably did not mean.</summary>
    [Theory]
    [InlineData("""<button text="Buy"><sprite sprite="icon_odin" /></button>""", "costs odin")]
    // Players cannot cancel a duel that they have accepted.
    [InlineData(DuelAcceptButton, "calls SendAction, which is final")]
    public void A_button_that_costs_odin_or_cannot_be_undone_needs_a_misclick_guard(string button, string reason) =>
        Assert.Contains(reason, Assert.Single(FindMistakes(button)));

    /// <summary>Without the guard, the build would report each of these buttons.</summary>
    [Theory]
    [InlineData("""<button text="Buy"><MisclickGuard /><sprite sprite="icon_odin" /></button>""")]
    [InlineData($"<object><MisclickGuard />{DuelAcceptButton}</object>")]
    public void A_misclick_guard_can_be_on_the_button_or_around_it(string button) => Assert.Empty(FindMistakes(button));

    [Theory]
    [InlineData("""<button text="Close" />""")]
    [InlineData("""<button style="row"><sprite sprite="icon_odin" /></button>""")] // A click only selects this row.
    public void A_button_that_buys_nothing_needs_no_misclick_guard(string button) => Assert.Empty(FindMistakes(button));

    private static List<string> FindMistakes(string button)
    {
        using var game = new TestClient();
        return [.. MisclickGuardCheck.FindMistakes(game.CreateFromLayout($"<ui>{button}</ui>"))];
    }
}
