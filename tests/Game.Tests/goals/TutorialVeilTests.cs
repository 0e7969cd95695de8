namespace Orvane.Game.Tests;

public sealed class TutorialVeilTests : IDisposable
{
    private readonly GameClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(1280, 697)]
    [InlineData(1111, 777)]
    [InlineData(1920, 1080)]
    public void Tutorial_shades_align_to_whole_pixels_so_that_no_seam_is_visible(int width, int height)
    {
        Screen.Resize(width, height);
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

        Assert.True(veil.m_vHole.Width > 234);
        Assert.All(
            veil.m_vShades.SelectMany(shade => new[] { shade.ScreenBounds.Min, shade.ScreenBounds.Max }),
            corner =>
            {
                var pixel = (corner + Screen.Size / 2) * Screen.Scale;
                Assert.Equal(0, Vector2.Distance(pixel, Vector2.Round(pixel)), 0.01f);
            }
        );
    }
}
