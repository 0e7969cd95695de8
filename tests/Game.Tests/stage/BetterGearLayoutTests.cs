namespace Orvane.Game.Tests;

public sealed class BetterGearLayoutTests : IDisposable
{
    private readonly ControlsClient game = new();

    public void Dispose() => game.Dispose();

    /// <summary>
    /// When the player has answered a suggestion of better gear, the window of the next stage appears at once. A second
    /// click on the same place must not start that stage.
    /// </summary>
    [Fact]
    public void A_second_click_on_a_gear_suggestion_hits_no_button_of_the_window_that_appears_next()
    {
        var suggestionButtons = ButtonsOf("Prefabs/UI/Common/popup_shiftitem");
        var nextButtons = ButtonsOf("Prefabs/UI/Stage/prepare_window");

        foreach (var (name, place) in suggestionButtons)
        {
            var hit = nextButtons.Where(button => !button.Place.Intersect(place).IsEmpty).Select(button => button.Name);
            Assert.True(!hit.Any(), $"\"{name}\" is above {string.Join(" and ", hit)}");
        }
    }

    private List<(string Name, Rect Place)> ButtonsOf(string layout)
    {
        var root = game.CreateFromLayout($"""<ui><UiCamera /><use template="{layout}" /></ui>""");
        game.Wait(1);
        var buttons = root.FindAll<Button>()
            .Where(button => button.Style != null)
            .Select(button => (button.Owner.Name, button.Owner.Get<Widget>()!.ScreenBounds))
            .ToList();
        root.Destroy();
        Assert.NotEmpty(buttons);
        return buttons;
    }
}
