namespace Orvane.Game.Tests;

/// <summary>
/// In a tutorial, dark shades around a hole show the player where to tap. Between shades that end within a pixel, there
/// would be a bright line.
/// </summary>
public sealed class TutorialVeilTests : IDisposable
{
    private readonly GameClient game = new();

    public void Dispose() => game.Dispose();

    /// <summary>
    /// In a tutorial, dark shades leave a hole around the widget that the player must tap. If two shades met within a
    /// pixel, there would be a bright line between them.
    /// </summary>
    [Theory]
    [InlineData(1280, 720)]
    [InlineData(1280, 697)]
    [InlineData(1111, 777)]
    [InlineData(1920, 1080)]
    public void Tutorial_shades_end_at_whole_pixels_in_windows_of_any_size(int windowWidth, int windowHeight)
    {
        Screen.Resize(windowWidth, windowHeight);

        // Show the shades, with their hole around a button. The edges of this button are not at whole pixels.
        var tutorial = ShowTutorialAroundButton(position: "75.3 -132.7 0", size: "234.9 120.1");

        // No shade covers the button.
        const float buttonWidth = 234.9f;
        Assert.True(tutorial.m_vHole.Width > buttonWidth);

        foreach (var shade in tutorial.m_vShades)
        {
            AssertIsAtWholePixel(shade.ScreenBounds.Min);
            AssertIsAtWholePixel(shade.ScreenBounds.Max);
        }
    }

    [Fact]
    public void The_text_of_a_tutorial_stays_inside_the_window_even_below_a_tall_button()
    {
        Screen.Resize(1280, 720);

        // The button ends shortly above the lower edge of the window, so there is no room for the text below it.
        var tutorial = ShowTutorialAroundButton(position: "0 10 0", size: "200 600");

        const float lowerEdge = -360;
        Assert.True(tutorial.m_vCaption.ScreenBounds.Min.Y > lowerEdge);
    }

    private TutorialVeil ShowTutorialAroundButton(string position, string size)
    {
        var screen = game.CreateFromLayout(
            $"""
            <ui><UiCamera />
              <object name="button" position="{position}" size="{size}" touch="box" />
              <object><TutorialSpot Target="button" /></object>
              <use template="Prefabs/UI/Common/ui_tutorial_base" />
            </ui>
            """
        );
        var tutorial = screen.Find<TutorialVeil>(alsoInactive: true)!;
        tutorial.Owner.SetActive(true);
        tutorial.Follow(screen.Find<TutorialSpot>()!);
        game.Step();
        return tutorial;
    }

    private static void AssertIsAtWholePixel(Vector2 corner)
    {
        // Positions are measured from the centre of the screen, and in units that are scaled with the window.
        var pixel = (corner + Screen.Size / 2) * Screen.Scale;
        Assert.Equal(MathF.Round(pixel.X), pixel.X, 0.01f);
        Assert.Equal(MathF.Round(pixel.Y), pixel.Y, 0.01f);
    }
}
