namespace Orvane.Game.Tests;

/// <summary>
/// Tests numbers that appear on the screen for a moment: damage, whose digits are pictures, and changes of values such
/// as gold.
/// </summary>
public sealed class NumberDisplayTests : IDisposable
{
    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_number_can_have_a_sign()
    {
        Assert.Equal("0", TextOf(ShowNumber(0, hasSign: false)));
        Assert.Equal("+0", TextOf(ShowNumber(0, hasSign: true)));
        Assert.Equal("+12000", TextOf(ShowNumber(12000, hasSign: true)));

        // A negative number always has a sign.
        Assert.Equal("-2147483648", TextOf(ShowNumber(int.MinValue, hasSign: false)));
    }

    [Fact]
    public void The_digits_of_a_number_are_centred()
    {
        var digits = DigitsOf(ShowNumber(12000, hasSign: true));

        // The left edge is as far from the centre of the screen as the right edge.
        Assert.Equal(-digits[0].ScreenBounds.X, digits[^1].ScreenBounds.Max.X, 0.01f);
    }

    /// <summary>Numbers are made for the 3D scene, where players see them from behind. Here, they are turned.</summary>
    [Fact]
    public void The_digits_of_a_number_are_not_mirrored()
    {
        var digits = DigitsOf(ShowNumber(12000, hasSign: true));

        // The right side of each picture is on the right.
        Assert.All(digits, digit => Assert.True(digit.Owner.Right.X > 0));
    }

    [Fact]
    public void A_number_is_visible_only_while_it_is_enabled()
    {
        var number = CreateNumber();

        // A new number is not enabled yet, so its digits stay hidden.
        number.Reset(8);
        Assert.Empty(DigitsOf(number));

        number.a_bEnabled = true;
        number.Add(1);
        Assert.Equal("9", TextOf(number));
    }

    [Fact]
    public void A_digit_that_is_added_later_has_the_same_colour_as_the_others()
    {
        var red = Theme.Colours["danger"];
        var number = CreateNumber();
        number.a_bEnabled = true;
        number.Reset(9);
        number.m_vColorCtrl!.Colour = red;
        number.UpdateColor();

        // 9 becomes 10, so the number gets a second digit.
        number.Add(1);

        Assert.Equal([red, red], DigitsOf(number).Select(digit => digit.Colour));
    }

    [Theory]
    [InlineData(1205, 1250, "Gold", "1,250", "+45")]
    [InlineData(5_000_000_045, 5_000_000_000, "Gold", "5,000,000,000", "-45")]
    [InlineData(7, 7, "Gold", "7", "±", "0")] // Nothing has changed. The "±" is a text of its own.
    public void A_change_is_shown_as_the_name_of_the_value_its_new_amount_and_the_difference(
        long before,
        long after,
        params string[] textsFromLeft
    )
    {
        var popup = ShowChangeOfGold(before, after);
        game.Wait(1);

        Assert.Equal(textsFromLeft, LabelsFromLeft(popup).Select(label => label.Text));
    }

    [Theory]
    [InlineData(1205, 1250)]
    [InlineData(5_000_000_045, 5_000_000_000)]
    [InlineData(7, 7)]
    public void The_texts_of_a_change_do_not_overlap(long before, long after)
    {
        var popup = ShowChangeOfGold(before, after);
        game.Wait(1);

        var labels = LabelsFromLeft(popup);
        foreach (var (label, next) in labels.Zip(labels.Skip(1)))
            Assert.True(label.ScreenBounds.Max.X < next.ScreenBounds.X, $"{label.Text} overlaps {next.Text}");
    }

    [Fact]
    public void A_gain_is_green_with_an_arrow_that_points_up()
    {
        var popup = ShowChangeOfGold(before: 1, after: 2);
        game.Wait(1);

        Assert.Equal(Theme.Colours["success"], popup.m_vChangeValueLabel!.Colour);
        Assert.True(popup.m_vArrow!.Owner.Active);
        Assert.Equal(1, popup.m_vArrow.Owner.Up.Y, 0.5f);
    }

    [Fact]
    public void A_loss_is_red_with_an_arrow_that_points_down()
    {
        var popup = ShowChangeOfGold(before: 2, after: 1);
        game.Wait(1);

        Assert.Equal(Theme.Colours["danger"], popup.m_vChangeValueLabel!.Colour);
        Assert.True(popup.m_vArrow!.Owner.Active);
        Assert.Equal(-1, popup.m_vArrow.Owner.Up.Y, 0.5f);
    }

    [Fact]
    public void An_unchanged_value_is_white_and_has_no_arrow()
    {
        var popup = ShowChangeOfGold(before: 7, after: 7);
        game.Wait(1);

        Assert.Equal(Theme.Colours["white"], popup.m_vChangeValueLabel!.Colour);
        Assert.False(popup.m_vArrow!.Owner.Active);
    }

    [Fact]
    public void The_change_of_a_value_disappears_by_itself()
    {
        // The callback notes when the display ends.
        ShowChangeOfGold(before: 3, after: 4).m_vEndDelegate.m_vDelegates = [game.CallbackNamed("ended")];

        game.WaitFor(() => game.OpenPopupCount == 0);

        Assert.Equal(["ended"], game.CallbacksThatRan);
    }

    /// <summary>The popup counts from the old value to the new one, unless the value changes again meanwhile.</summary>
    [Fact]
    public void The_latest_change_replaces_the_one_that_is_being_shown()
    {
        // Nothing has changed yet, so the popup has no arrow that points up or down.
        var popup = ShowChangeOfGold(before: 0, after: 0);

        // The popup begins to count to 100.
        ShowNextChange(before: 0, after: 100);

        // Meanwhile, the value falls to 90. With a counting time of 0 seconds, the popup shows this at once.
        popup.m_vTimerCtrl!.a_vTimer.a_fTime = 0;
        ShowNextChange(before: 100, after: 90);

        // If the popup went on counting, it would show 100 now.
        game.Wait(1);
        Assert.Equal("90", popup.a_vCurrentValueLabel!.Text);

        // The arrow shows that the value has changed since the popup opened.
        Assert.True(popup.m_vArrow!.Owner.Active);

        void ShowNextChange(long before, long after) =>
            popup.ResetMiniGameValues(new KQ_DirectValueData { a_lBeforeValue = before, a_lAfterValue = after });
    }

    /// <summary>Returns the pictures of the digits that are visible, from left to right.</summary>
    private static List<Sprite> DigitsOf(KQ_NumberCtrl number) =>
        [.. number.Owner.FindAll<Sprite>().Where(sprite => sprite.IsShown).OrderBy(sprite => sprite.ScreenBounds.X)];

    private static List<Label> LabelsFromLeft(KQ_DirectValueCtrl popup) =>
        [.. popup.Owner.FindAll<Label>().Where(label => label.Owner.Active).OrderBy(label => label.ScreenBounds.X)];

    /// <summary>Reads a number from the names of its pictures, such as "num_7".</summary>
    private static string TextOf(KQ_NumberCtrl number) =>
        string.Concat(DigitsOf(number).Select(digit => digit.SpriteName!["num_".Length..]));

    private KQ_NumberCtrl CreateNumber() => game.Screen.AddPopup<KQ_NumberCtrl>("Prefabs/UI/Common/ui_number")!;

    private KQ_NumberCtrl ShowNumber(int value, bool hasSign)
    {
        var number = CreateNumber();
        number.a_bEnabled = true;
        number.m_bWithSign = hasSign;
        number.m_vDIGIT!.Owner.LocalScale = Vector3.One;

        // A longer number before it must leave no digits behind.
        number.Reset(1234567);
        number.Reset(value);
        game.Step();
        return number;
    }

    private KQ_DirectValueCtrl ShowChangeOfGold(long before, long after)
    {
        var change = game.Screen.a_vDirectValueData;
        change.a_strKey = "text_key_resource_gold";
        change.a_lBeforeValue = before;
        change.a_lAfterValue = after;
        game.Screen.AddDirectValueCtrl();
        return game.Screen.a_vDirectValueCtrl!;
    }
}
