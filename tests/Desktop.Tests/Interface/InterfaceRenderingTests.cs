namespace Orvane.Desktop.Tests;

/// <summary>
/// Draws widgets with the game's own art in a real window, and checks the pixels. The background is black, and the
/// sprite "solid" is white.
/// </summary>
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
    // A larger window has larger widgets only if it is both wider and higher.
    [InlineData(1280, 720, 1)]
    [InlineData(1920, 720, 1)]
    [InlineData(2560, 1440, 2)]
    public void Widgets_grow_with_the_window_and_stay_at_its_edge(int windowWidth, int windowHeight, int expectedScale)
    {
        Screen.Resize(windowWidth, windowHeight);

        using var picture = Draw("""<sprite sprite="solid" at="bottom-right -16 -16" size="100 50" />""");

        var area = FindBrightArea(picture);
        // The sprite has 100 x 50 units, and is 16 units from the lower right corner.
        Assert.Equal(100 * expectedScale, area.Width);
        Assert.Equal(50 * expectedScale, area.Height);
        Assert.Equal(windowWidth - 16 * expectedScale, area.Max.X);
        Assert.Equal(windowHeight - 16 * expectedScale, area.Max.Y);

        // All pixels are white. A blurred edge would be grey.
        Assert.Equal(area.Width * area.Height, CountWhitePixels(picture), tolerance: 1);
    }

    [Fact]
    public void A_sprite_has_sharp_edges_even_if_its_size_is_not_a_whole_number_of_pixels()
    {
        // In this window, everything has three quarters of its normal size, so the sprite needs 75 x 37.5 pixels.
        Screen.Resize(960, 720);

        using var picture = Draw("""<sprite sprite="solid" at="bottom-right -16 -16" size="100 50" />""");

        var area = FindBrightArea(picture);
        Assert.Equal(75, area.Width);
        // The height is rounded up.
        Assert.Equal(38, area.Height);
        // The distance of 16 units is 12 pixels.
        Assert.Equal(12, Screen.Width - area.Max.X);
        // The sprite begins half a pixel lower, at a whole pixel, and is half a pixel taller. So it ends a pixel lower.
        Assert.Equal(11, Screen.Height - area.Max.Y);

        Assert.Equal(75 * 38, CountWhitePixels(picture), tolerance: 1);
    }

    [Fact]
    public void A_partly_filled_sprite_shows_only_this_part()
    {
        // The sprite has sides of 200 pixels. A quarter of it is visible, from the left or from the bottom.
        Assert.Equal(new Rect(0, 0, 50, 200), FindVisiblePart("fill='0.25'"));
        Assert.Equal(new Rect(0, 150, 200, 50), FindVisiblePart("fill='0.25' fillStyle='fromBottom'"));

        // A radial sprite is filled around its middle: first the upper left quarter, and then the left half.
        Assert.Equal(new Rect(0, 0, 100, 100), FindVisiblePart("fill='0.25' fillStyle='radial'"));
        Assert.Equal(new Rect(0, 0, 100, 200), FindVisiblePart("fill='0.5' fillStyle='radial'"));
    }

    /// <summary>For example, players must see that a boss with very little health is not dead yet.</summary>
    [Fact]
    public void A_nearly_empty_sprite_still_shows_a_strip_of_three_pixels()
    {
        // Only 0.01 % of the sprite is filled, from the left and then from the bottom. It has sides of 200 pixels, so
        // this would be much less than a pixel.
        Assert.Equal(new Rect(0, 0, 3, 200), FindVisiblePart("fill='0.0001'"));
        Assert.Equal(new Rect(0, 197, 200, 3), FindVisiblePart("fill='0.0001' fillStyle='fromBottom'"));
    }

    /// <summary>
    /// A quarter of the sprite is filled, from the left. But the sprite is upside down, so this part is on the right.
    /// </summary>
    [Fact]
    public void The_filled_part_of_a_sprite_is_rotated_with_it() =>
        Assert.Equal(new Rect(150, 0, 50, 200), FindVisiblePart("fill='0.25' rotation='0 0 180'"));

    [Fact]
    public void A_panel_clips_the_part_of_a_sprite_that_is_outside_of_it()
    {
        // The panel is 220 pixels wide, and the sprite begins at 150. So only 70 of its 200 pixels are visible.
        Assert.Equal(new Rect(150, 0, 70, 200), FindVisiblePart("position='150 0 0'"));
    }

    /// <summary>
    /// A large sprite is painted in several strips. If there was a gap between them, the white background would be
    /// visible.
    /// </summary>
    [Theory]
    [InlineData("", 0)]
    // At an odd size, the strips do not end at whole pixels.
    [InlineData("scale='1.37 1.37 1'", 0)]
    // Only the lower 60 % of the 720 rows are filled, so the upper 288 stay white.
    [InlineData("fill='0.6' fillStyle='fromBottom'", 288)]
    public void A_large_sprite_has_no_gaps(string settings, int expectedWhiteRows)
    {
        using var picture = Draw(
            $"""
            <sprite sprite="solid" size="fill" />
            <sprite sprite="menu_backdrop" size="1280 720" colour="black" {settings} />
            """
        );

        // Each row has 1280 pixels. A gap would add about a whole row.
        Assert.Equal(1280 * expectedWhiteRows, CountWhitePixels(picture), tolerance: 100);
    }

    [Theory]
    [InlineData("<button id='control' />")]
    [InlineData("<toggle id='control' style='tick' />")]
    public void A_control_brightens_gradually_under_the_mouse(string control)
    {
        Draw(control).Dispose();
        float normal = MeasureBrightness();

        game.Hover("control");
        game.Step(2);
        float afterTwoFrames = MeasureBrightness();

        game.Wait(0.1f);
        float highlighted = MeasureBrightness();

        // After two frames, the control is visibly brighter than before, but not as bright as at the end.
        const float VisibleDifference = 0.004f;
        Assert.InRange(afterTwoFrames, normal + VisibleDifference, highlighted - VisibleDifference);

        float MeasureBrightness()
        {
            using var picture = window.Capture();
            var middle = picture[Screen.Width / 2, Screen.Height / 2];
            return (middle.R + middle.G + middle.B) / 3;
        }
    }

    /// <summary>The atlas keeps all sprites that were painted. It consists of several pages.</summary>
    [Fact]
    public void Sprites_are_painted_only_once_even_if_they_need_several_pages_of_the_atlas()
    {
        // These 30 sprites have different sizes, so each one is painted by itself. A page has room for 16 of them.
        var largeSprites = Enumerable.Range(470, 30).Select(size => $"<sprite sprite='solid' size='{size}' />");
        Draw(string.Concat(largeSprites)).Dispose();

        long allocatedBytes = Garbage.BytesAllocatedBy(() => window.Capture().Dispose());

        // Painting a sprite again would allocate much more.
        Assert.InRange(allocatedBytes, 0, 2000);
    }

    [Fact]
    public void A_stretched_button_keeps_the_shape_of_its_corners()
    {
        using var picture = Draw(
            """
            <sprite sprite="btn_primary" at="0 0" size="72 56" />
            <sprite sprite="btn_primary" at="0 100" size="900 200" />
            """
        );

        // The corners are cut off at an angle. Compare the upper left ones, diagonally from the outside inwards.
        const int SizeOfCorner = 16;
        for (int i = 0; i < SizeOfCorner; i++)
            Assert.Equal(picture[i, i], picture[i, 100 + i]);
    }

    [Fact]
    public void The_grey_effect_removes_the_colour_of_a_button()
    {
        using var picture = Draw(
            """
            <sprite sprite="btn_primary" at="0 0" size="72 56" />
            <sprite sprite="btn_primary" at="0 100" size="72 56" effect="grey" />
            """
        );

        // Look at the middle of both buttons. Normally, such a button has much more red than blue. In a grey one, both
        // are equal.
        var normal = picture[36, 28];
        Assert.True(normal.R > normal.B + 0.5f);

        var grey = picture[36, 128];
        Assert.Equal(grey.R, grey.B, tolerance: 0.02f);
    }

    [Fact]
    public void A_text_is_as_wide_as_its_label_has_measured()
    {
        using var picture = Draw("""<label id="label" style="hero" at="100 100" text="HHHHHH" />""");

        // The label also measures a little space on both sides of the letters.
        const int MaxSpace = 14;
        float measuredWidth = game.Widget("label").Get<Label>()!.Width;
        Assert.InRange(FindBrightArea(picture).Width, measuredWidth - MaxSpace, measuredWidth);
    }

    [Fact]
    public void Tags_change_the_colour_of_a_part_of_a_text()
    {
        using var picture = Draw("""<label style="hero" at="100 100" text="HHH[00FF00]HHH[-]" />""");

        var text = FindBrightArea(picture);
        int middle = (int)text.Centre.Y;
        // The first letters are white, and the last ones green.
        var first = picture[(int)text.X + 4, middle];
        Assert.InRange(first.R, 0.9f, 1);

        var last = picture[(int)text.Max.X - 4, middle];
        Assert.InRange(last.R, 0, 0.1f);
        Assert.InRange(last.G, 0.9f, 1);
    }

    /// <summary>The atlas keeps all letters that were painted. When it is full, all of them are deleted.</summary>
    [Fact]
    public void A_text_is_complete_even_if_other_letters_have_filled_the_atlas()
    {
        const string Text = """<label fontSize="40" text="Still here" />""";
        using var pictureOfText = Draw(Text);

        // Draw the text again, and then large letters in 24 sizes, which fill the atlas. A black background hides all
        // of this. The text in front of it needs its letters once more.
        var largeLetters = Enumerable
            .Range(300, 24)
            .Select(size => $"""<label fontSize="{size}" colour="black" text="MWQOGD" />""");
        const string BlackBackground = """<sprite sprite="solid" size="fill" colour="black" />""";
        using var pictureWithFullAtlas = Draw(Text + string.Concat(largeLetters) + BlackBackground + Text);

        // The text looks the same.
        Assert.Equal(FindBrightArea(pictureOfText), FindBrightArea(pictureWithFullAtlas));
        Assert.Equal(CountWhitePixels(pictureOfText), CountWhitePixels(pictureWithFullAtlas));
    }

    [Fact]
    public void A_screen_on_which_nothing_moves_needs_one_draw_call_and_allocates_no_memory()
    {
        // Letters of two languages, a coloured text and several controls must all fit into one draw call.
        Draw("""<window titleText="제목"><button style="primary" text="[FF0000]Go[-]" /><slider at="top" /></window>""")
            .Dispose();
        game.Wait(1);

        var frames = new List<FrameCost>();
        window.Run(() =>
        {
            frames.Add(window.LastFrame);
            return frames.Count < 30;
        });

        Assert.Equal(1, frames[^1].DrawCalls);
        // Only the first frames may still allocate memory.
        Assert.All(frames.Skip(10), frame => Assert.Equal(0, frame.Bytes));
    }

    /// <summary>
    /// While the player does nothing, the game paints popups in advance, so that they open without delay. In a new
    /// window size, it must paint them again.
    /// </summary>
    [Fact]
    public void A_popup_is_painted_invisibly_before_it_opens_even_in_a_new_window_size()
    {
        var template = LoadPopupWithHiddenText();
        Ui.Current.Preloader.Add(template);
        // Show an empty screen. Meanwhile, the popup is painted for the old window size.
        Draw("").Dispose();

        // In the new size, the popup is painted during the next frames, but the player sees nothing of it.
        Screen.Resize(1600, 900);
        AssertNothingIsVisible(frames: 4);

        // Open the popup, and also show its text.
        var popup = template.Clone(Scenes.Find<UiRoot>()!.Owner);
        popup.Children[0].SetActive(true);
        game.Step();
        using var pictureOfPopup = CaptureAndCountBytes(out long allocatedBytes);

        Assert.NotEqual(0, CountWhitePixels(pictureOfPopup));
        // Painting the popup only now would allocate much more.
        Assert.InRange(allocatedBytes, 0, 9000);
    }

    /// <summary>In the chat, players could use a letter with many accents to cover other texts.</summary>
    [Fact]
    public void A_letter_with_many_accents_stays_near_its_line()
    {
        // The letter has 79 accents, one above the other.
        string letter = "e" + new string('\u0301', 79);

        using var picture = Draw($"""<label fontSize="40" text="{letter}" />""");

        // The font size is 40, so a few accents are visible at most.
        Assert.InRange(FindBrightArea(picture).Height, 20, 120);
    }

    /// <summary>Returns the smallest rectangle that contains all bright pixels.</summary>
    private static Rect FindBrightArea(Screenshot picture)
    {
        var min = new Vector2(float.MaxValue);
        var max = Vector2.Zero;
        for (int y = 0; y < Screen.Height; y++)
        {
            for (int x = 0; x < Screen.Width; x++)
            {
                if (picture[x, y].G <= 0.5f)
                    continue;
                min = Vector2.Min(min, new Vector2(x, y));
                max = Vector2.Max(max, new Vector2(x + 1, y + 1));
            }
        }

        return Rect.Between(min, max);
    }

    /// <summary>Returns the number of white pixels. Grey ones count as a part of one.</summary>
    private static float CountWhitePixels(Screenshot picture)
    {
        float sum = 0;
        for (int y = 0; y < Screen.Height; y++)
        {
            for (int x = 0; x < Screen.Width; x++)
                sum += picture[x, y].G;
        }

        return sum;
    }

    /// <summary>
    /// Draws a white sprite of 200 x 200 pixels into a slightly larger panel, and returns which part of it is visible.
    /// </summary>
    private Rect FindVisiblePart(string settings)
    {
        using var picture = Draw(
            $"""
            <panel at="0 0" size="220" clips="true"><sprite sprite="solid" at="0 0" size="200" {settings} /></panel>
            """
        );
        return FindBrightArea(picture);
    }

    private Screenshot Draw(string widgets)
    {
        game.CreateFromLayout($"""<ui><sprite sprite="solid" size="fill" colour="black" />{widgets}</ui>""");
        game.Step();
        return window.Capture();
    }

    private SceneObject LoadPopupWithHiddenText()
    {
        const string Popup = """
            <object><label active="false" text="Quick brown foxes" /><sprite sprite="btn_primary" /></object>
            """;
        return game.AddLayouts(("popup", Popup)).Load<SceneObject>("popup")!;
    }

    private void AssertNothingIsVisible(int frames)
    {
        for (int frame = 0; frame < frames; frame++)
        {
            using var picture = window.Capture();
            Assert.Equal(0, CountWhitePixels(picture));
        }
    }

    /// <summary>Draws the interface, and counts how many bytes this allocates.</summary>
    private Screenshot CaptureAndCountBytes(out long allocatedBytes)
    {
        long bytesBefore = GC.GetAllocatedBytesForCurrentThread();
        var picture = window.Capture();
        allocatedBytes = GC.GetAllocatedBytesForCurrentThread() - bytesBefore;
        return picture;
    }
}
