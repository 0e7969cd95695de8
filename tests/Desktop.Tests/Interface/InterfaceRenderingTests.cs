namespace Orvane.Desktop.Tests;

/// <summary>Draws widgets with the game's own art in a real window and checks their pixels.</summary>
[Collection("window")]
public sealed class InterfaceRenderingTests : IDisposable
{
    private readonly TestClient game = new();
    private readonly GameWindow window = new("test", (1280, 720), hidden: true);

    public InterfaceRenderingTests() => Bundle.Open(Path.Combine(Repository.BuiltContent, Assets.BuiltInName));

    public void Dispose()
    {
        window.Dispose();
        game.Dispose();
    }

    [Theory]
    [InlineData(1280, 720, 1164, 654, 100, 50)]
    [InlineData(2560, 1440, 2328, 1308, 200, 100)]
    [InlineData(1920, 720, 1804, 654, 100, 50)]
    [InlineData(960, 720, 873, 671, 75, 38)]
    public void A_sprite_covers_whole_pixels_at_every_window_size(
        int windowWidth,
        int windowHeight,
        int x,
        int y,
        int width,
        int height
    )
    {
        Screen.Resize(windowWidth, windowHeight);
        using var picture = Draw("""<sprite sprite="solid" at="bottom-right -16 -16" size="100 50" />""");
        var (bounds, pixels) = Lit(picture);
        Assert.Equal(new Rect(x, y, width, height), bounds);
        Assert.Equal(width * height, pixels, 1f);
    }

    [Theory]
    [InlineData("fill='0.25'", 0, 0, 50, 200)]
    [InlineData("fill='0.0001'", 0, 0, 3, 200)]
    [InlineData("fill='0.0001' fillStyle='fromBottom'", 0, 197, 200, 3)]
    [InlineData("fill='0.25' fillStyle='fromBottom'", 0, 150, 200, 50)]
    [InlineData("fill='0.25' fillStyle='radial'", 0, 0, 100, 100)]
    [InlineData("fill='0.5' fillStyle='radial'", 0, 0, 100, 200)]
    [InlineData("position='150 0 0'", 150, 0, 70, 200)]
    [InlineData("fill='0.25' rotation='0 0 180'", 150, 0, 50, 200)]
    public void Partial_fills_rotation_and_clipping_show_the_right_part_of_a_sprite(
        string settings,
        int x,
        int y,
        int width,
        int height
    )
    {
        using var picture = Draw(
            $"""
            <panel at="0 0" size="220" clips="true"><sprite sprite="solid" at="0 0" size="200" {settings} /></panel>
            """
        );
        Assert.Equal(new Rect(x, y, width, height), Lit(picture).Bounds);
    }

    [Theory]
    [InlineData("", 0)]
    [InlineData("fill='0.6' fillStyle='fromBottom'", 288)]
    [InlineData("scale='1.37 1.37 1'", 0)]
    public void A_large_sprite_has_no_gaps_between_its_strips(string settings, int rowsLeftOpen)
    {
        using var picture = Draw(
            $"""
            <sprite sprite="solid" size="fill" />
            <sprite sprite="menu_backdrop" size="1280 720" colour="black" {settings} />
            """
        );
        Assert.Equal(1280 * rowsLeftOpen, Lit(picture).Green, 100f);
    }

    [Theory]
    [InlineData("<button id='it' />")]
    [InlineData("<toggle id='it' style='tick' />")]
    public void A_control_brightens_gradually_under_the_mouse(string control)
    {
        float Brightness()
        {
            using var picture = window.Capture();
            return picture[640, 360].ToVector().AsVector3().Length();
        }

        Draw(control).Dispose();
        float before = Brightness();
        game.Hover("it");
        game.Step(2);
        float halfway = Brightness();
        game.Wait(0.1f);
        Assert.InRange(halfway, before + 0.004f, Brightness() - 0.004f);
    }

    [Fact]
    public void Sprites_that_need_several_atlas_pages_are_not_repainted_every_frame()
    {
        Draw(string.Concat(Enumerable.Range(470, 30).Select(side => $"<sprite sprite='solid' size='{side}' />")))
            .Dispose();

        Assert.InRange(Garbage.Of(() => window.Capture().Dispose()), 0, 2000);
    }

    [Fact]
    public void A_stretched_button_keeps_its_corners_and_the_grey_effect_removes_its_colour()
    {
        using var picture = Draw(
            """
            <sprite sprite="btn_primary" at="0 0" size="72 56" />
            <sprite sprite="btn_primary" at="0 100" size="900 200" />
            <sprite sprite="btn_primary" at="0 400" size="72 56" effect="grey" />
            """
        );
        Assert.All(Enumerable.Range(0, 16), i => Assert.Equal(picture[i, i], picture[i, 100 + i]));
        Assert.True(picture[36, 28] is { R: > 0.9f, B: < 0.4f });
        Assert.Equal(picture[36, 428].R, picture[36, 428].B, 0.02f);
    }

    [Fact]
    public void Text_has_its_measured_width_and_the_colours_of_its_tags()
    {
        using var picture = Draw("""<label id="it" style="hero" at="100 100" text="HHH[00FF00]HHH[-]" />""");
        var (ink, _) = Lit(picture);
        float measured = game.Widget("it").Get<Label>()!.Width;
        Assert.InRange(measured - ink.Width, 0, 14);
        Assert.True(picture[(int)ink.X + 4, (int)ink.Centre.Y].R > 0.9f);
        Assert.True(picture[(int)ink.Max.X - 4, (int)ink.Centre.Y] is { R: < 0.1f, G: > 0.9f });
    }

    [Fact]
    public void All_glyphs_are_drawn_even_if_they_do_not_fit_in_the_atlas_together()
    {
        const string last = """<label fontSize="40" text="Still here" />""";
        using var alone = Draw(last);
        var expected = Lit(alone);
        var fillers = Enumerable
            .Range(0, 24)
            .Select(i => $"""<label fontSize="{300 + i}" colour="black" text="MWQOGD" />""");
        using var crowded = Draw(
            last + string.Concat(fillers) + """<sprite sprite="solid" size="fill" colour="black" />""" + last
        );
        Assert.Equal(expected, Lit(crowded));
    }

    [Fact]
    public void A_static_screen_needs_one_draw_call_and_allocates_nothing()
    {
        Draw("""<window titleText="제목"><button style="primary" text="[FF0000]Go[-]" /><slider at="top" /></window>""")
            .Dispose();
        game.Wait(1);
        int frames = 0;
        long bytes = 0;
        window.Run(() =>
        {
            bytes += frames >= 10 ? window.LastFrame.Bytes : 0;
            return ++frames < 30;
        });
        Assert.Equal((0, 1), (bytes, window.LastFrame.DrawCalls));
    }

    [Fact]
    public void A_preloaded_template_is_painted_invisibly_and_again_for_a_new_window_size()
    {
        const string popup =
            """<object><label active="false" text="Quick brown foxes" /><sprite sprite="btn_primary" /></object>""";
        var template = game.AddLayouts(("popup", popup)).Load<SceneObject>("popup")!;
        Ui.Current.Preloader.Add(template);
        Draw("").Dispose();
        Screen.Resize(1600, 900);
        for (int frame = 0; frame < 4; frame++)
        {
            using var picture = window.Capture();
            Assert.Equal(0, Lit(picture).Green);
        }

        template.Clone(Scenes.Find<UiRoot>()!.Owner).Children[0].SetActive(true);
        game.Step();
        long before = GC.GetAllocatedBytesForCurrentThread();
        using var opened = window.Capture();
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 9000);
        Assert.NotEqual(0, Lit(opened).Green);
    }

    [Fact]
    public void A_letter_with_many_accents_stays_near_its_line()
    {
        using var picture = Draw($"""<label fontSize="40" text="e{new string('\u0301', 79)}" />""");
        Assert.InRange(Lit(picture).Bounds.Height, 20, 120);
    }

    /// <summary>
    /// Returns the rectangle around all bright pixels, and the sum of the green values of all pixels.
    /// </summary>
    private static (Rect Bounds, float Green) Lit(Screenshot picture)
    {
        var (min, max, green) = (new Vector2(float.MaxValue), Vector2.Zero, 0f);
        for (int y = 0; y < Screen.Height; y++)
        {
            for (int x = 0; x < Screen.Width; x++)
            {
                green += picture[x, y].G;
                if (picture[x, y].G > 0.5f)
                    (min, max) = (Vector2.Min(min, new(x, y)), Vector2.Max(max, new(x + 1, y + 1)));
            }
        }

        return (Rect.Between(min, max), green);
    }

    private Screenshot Draw(string inside)
    {
        game.Make($"""<ui><sprite sprite="solid" size="fill" colour="black" />{inside}</ui>""");
        game.Step();
        return window.Capture();
    }
}
