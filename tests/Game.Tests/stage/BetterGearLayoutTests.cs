namespace Orvane.Game.Tests;

public sealed class BetterGearLayoutTests : IDisposable
{
    private readonly ControlsClient game = new();

    public void Dispose() => game.Dispose();

    /// <summary>
    /// On the world map, the window of the next stage appears when the suggestions of better gear are answered.
    /// </summary>
    [Fact]
    public void A_click_too_many_on_better_gear_hits_no_button_of_the_next_stage()
    {
        var betterGear = ButtonsOf("Prefabs/UI/Common/popup_shiftitem");
        var nextStage = ButtonsOf("Prefabs/UI/Stage/prepare_window");

        foreach (var (name, place) in betterGear)
        {
            var hit = nextStage.Where(button => !button.Place.Intersect(place).IsEmpty).Select(button => button.Name);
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
