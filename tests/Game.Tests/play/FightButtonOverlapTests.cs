namespace Orvane.Game.Tests;

/// <summary>
/// Players who press the fight controls repeatedly must not press a button of a window that opens, and must not start
/// the next stage.
/// </summary>
public sealed class FightButtonOverlapTests : IDisposable
{
    private const string NextStage = "Prefabs/UI/Stage/prepare_window";

    /// <summary>Players don't always hit the middle of a control, so its surroundings must be free as well.</summary>
    private const float PixelsAroundControl = 40;

    private readonly ControlsClient game = new();

    public void Dispose() => game.Dispose();

    /// <summary>
    /// Players who press the fight controls again and again must not press a button of the window by accident.
    /// </summary>
    [Theory]
    [InlineData("Prefabs/UI/Stage/result_window")]
    [InlineData("Prefabs/UI/Common/popup_revival")]
    [InlineData("Prefabs/UI/Common/ui_duel_request")]
    [InlineData("Prefabs/UI/InGame/in_game_kick_vote")]
    [InlineData("Prefabs/Base/UI/Common/popup_msgbox")]
    [InlineData("Prefabs/Base/UI/Common/popup_Message_ctrl")]
    public void A_window_that_opens_during_a_fight_has_no_buttons_over_the_fight_controls(string window) =>
        AssertAwayFromFightControls(window, LooksLikeButton);

    /// <summary>Players who still press the fight controls must not start the next stage by accident.</summary>
    [Fact]
    public void The_buttons_that_start_the_next_stage_are_not_over_the_fight_controls() =>
        AssertAwayFromFightControls(NextStage, button => button.Owner.Name is "start" or "repeat");

    /// <summary>Players click on enemies everywhere else, and don't stop when a window opens.</summary>
    [Theory]
    [InlineData("Prefabs/UI/Stage/result_window", "leave giveUp revive reviveTooDear")]
    [InlineData("Prefabs/UI/Common/popup_revival", "quit revive")]
    public void After_a_death_the_buttons_are_at_the_lower_edge_of_the_screen(string window, string buttons)
    {
        const float LowerEdge = -360;
        var root = game.CreateFromLayout($"""<ui><UiCamera /><use template="{window}" /></ui>""");
        foreach (string name in buttons.Split(' '))
        {
            var button = root.FindDescendant(name)!;
            ShowWithParents(button);
            game.Step();
            Assert.InRange(button.Get<Widget>()!.ScreenBounds.Max.Y, LowerEdge, LowerEdge + 80);
        }
    }

    private void AssertAwayFromFightControls(string window, Func<Button, bool> isChecked)
    {
        foreach (int width in (int[])[960, 1280, 1680])
        {
            Screen.Resize(width, 720);
            var controls = game.CreateFromLayout(
                """
                <ui><UiCamera />
                  <use template="Prefabs/UI/InGame/in_game_stick" /><use template="Prefabs/UI/InGame/in_game_potion" />
                </ui>
                """
            );
            var root = game.CreateFromLayout($"""<ui><UiCamera /><use template="{window}" /></ui>""");
            var buttons = root.FindAll<Button>(alsoInactive: true).FindAll(button => isChecked(button));
            Assert.NotEmpty(buttons);

            // Some buttons are hidden at first, but they must be in a good place as well.
            buttons.ForEach(button => ShowWithParents(button.Owner));
            game.Step();

            foreach (var button in buttons)
            {
                foreach (
                    string name in (string[])
                        ["stick", "attack", "skill1", "skill2", "skill3", "skill4", "dodge", "drink"]
                )
                {
                    float gap = Gap(controls.FindDescendant(name)!, button.Owner);
                    Assert.True(
                        gap >= PixelsAroundControl,
                        $"{button.Owner.Name} is over {name} if the width is {width}."
                    );
                }
            }

            root.Destroy();
            controls.Destroy();
        }
    }

    /// <summary>False for areas that can be pressed, but have no style.</summary>
    private static bool LooksLikeButton(Button button) => button.Style != null;

    private static void ShowWithParents(SceneObject widget)
    {
        for (var part = widget; part != null; part = part.Parent)
            part.SetActive(true);
    }

    /// <summary>Returns the distance in pixels between a round control and a button.</summary>
    private static float Gap(SceneObject roundControl, SceneObject button)
    {
        var control = roundControl.Get<Widget>()!.ScreenBounds;
        var place = button.Get<Widget>()!.ScreenBounds;
        var nearestPoint = Vector2.Clamp(control.Centre, place.Min, place.Max);
        return Vector2.Distance(control.Centre, nearestPoint) - control.Height / 2;
    }
}
