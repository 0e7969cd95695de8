namespace Orvane.Game.Tests;

public sealed class FightButtonOverlapTests : IDisposable
{
    private const string NextStage = "Prefabs/UI/Stage/prepare_window";

    private readonly ControlsClient game = new();

    public void Dispose() => game.Dispose();

    /// <summary>
    /// Players who press the fight controls repeatedly must not press a button of a window that opens, and must not
    /// start the next stage.
    /// </summary>
    [Theory]
    [InlineData(1280, 720)]
    [InlineData(960, 720)]
    [InlineData(1680, 720)]
    public void Windows_that_open_during_a_fight_have_no_buttons_over_the_fight_controls(int width, int height)
    {
        Screen.Resize(width, height);
        var fight = game.Make(
            """
            <ui><UiCamera />
              <use template="Prefabs/UI/InGame/in_game_stick" /><use template="Prefabs/UI/InGame/in_game_potion" />
            </ui>
            """
        );
        game.Step();
        var strokes = new[] { "stick", "attack", "skill1", "skill2", "skill3", "skill4", "dodge", "drink" }
            .Select(name => (Name: name, Place: fight.FindDescendant(name)!.Get<Widget>()!.ScreenBounds))
            .ToList();

        List<string> struck = [];
        foreach (
            string window in new[]
            {
                "Prefabs/UI/Stage/result_window",
                "Prefabs/UI/Common/popup_revival",
                "Prefabs/UI/Common/ui_duel_request",
                "Prefabs/UI/InGame/in_game_kick_vote",
                "Prefabs/Base/UI/Common/popup_msgbox",
                "Prefabs/Base/UI/Common/popup_Message_ctrl",
                NextStage,
            }
        )
        {
            var root = game.Make($"""<ui><UiCamera /><use template="{window}" /></ui>""");
            var buttons = root.FindAll<Button>(alsoInactive: true)
                .Where(button => window == NextStage ? button.Owner.Name is "start" or "repeat" : button.Style != null)
                .ToList();
            Assert.NotEmpty(buttons);
            foreach (var button in buttons)
            {
                for (var above = button.Owner; above != null; above = above.Parent)
                    above.SetActive(true);
            }

            game.Step();
            struck.AddRange(
                from button in buttons
                from stroke in strokes
                let place = button.Owner.Get<Widget>()!.ScreenBounds
                let centre = stroke.Place.Centre
                let reach = stroke.Place.Height / 2 + 40
                where Vector2.Distance(centre, Vector2.Clamp(centre, place.Min, place.Max)) < reach
                select $"{window}: {button.Owner.Name} lies under {stroke.Name}"
            );
            root.Destroy();
        }

        Assert.Empty(struck);
    }
}
