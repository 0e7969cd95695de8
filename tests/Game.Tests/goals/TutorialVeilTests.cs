namespace Orvane.Game.Tests;

/// <summary>
/// In a tutorial, dark shades around a hole show the player where to tap. Between shades that end within a pixel, there
/// would be a bright line.
/// </summary>
public sealed class TutorialVeilTests : IDisposable
{
    private readonly GameClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(1280, 697)]
    [InlineData(1111, 777)]
    [InlineData(1920, 1080)]
    public void Tutorial_shades_end_at_whole_pixels_in_windows_of_any_size(int width, int height)
    {
        Screen.Resize(width, height);

        // The position and size of the goal are no whole numbers, so the edges of the hole must be rounded.
        var root = game.Make(
            """
            <ui><UiCamera />
              <object name="goal" position="75.3 -132.7 0" size="234.9 120.1" touch="box" />
              <object id="spot"><TutorialSpot Target="goal" /></object>
              <use name="lesson" template="Prefabs/UI/Common/ui_tutorial_base" />
            </ui>
            """
        );
        var veil = root.Find<TutorialVeil>(alsoInactive: true)!;
        veil.Owner.SetActive(true);

        veil.Follow(root.Find<TutorialSpot>()!);
        game.Step();

        // The hole is around the goal, which is 234.9 wide.
        Assert.True(veil.m_vHole.Width > 234);
        foreach (var shade in veil.m_vShades)
        {
            AssertIsAtWholePixel(shade.ScreenBounds.Min);
            AssertIsAtWholePixel(shade.ScreenBounds.Max);
        }
    }

    private static void AssertIsAtWholePixel(Vector2 corner)
    {
        // Positions are measured from the centre of the screen, and in units that are scaled with the window.
        var pixel = (corner + Screen.Size / 2) * Screen.Scale;
        Assert.Equal(MathF.Round(pixel.X), pixel.X, 0.01f);
        Assert.Equal(MathF.Round(pixel.Y), pixel.Y, 0.01f);
    }
}
