namespace Orvane.Game.Tests;

public sealed class NumberDisplayTests : IDisposable
{
    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(0, false, false, "0")]
    [InlineData(0, true, true, "+0")]
    [InlineData(-305, true, true, "-305")]
    [InlineData(12000, true, true, "+12,000")]
    [InlineData(int.MinValue, false, false, "-2147483648")]
    public void Digits_are_centred_and_read_from_left_to_right(int value, bool withSign, bool withCommas, string reads)
    {
        var number = NewNumber();
        (number.a_bEnabled, number.m_bWithSign, number.m_bWithCommas) = (true, withSign, withCommas);
        number.m_vDIGIT!.Owner.LocalScale = Vector3.One;
        number.Reset(1234567);
        number.Reset(value);
        game.Step();

        var digits = Digits(number);
        Assert.Equal(
            reads,
            string.Concat(digits.Select(digit => digit.SpriteName!["num_".Length..].Replace("comma", ",")))
        );
        Assert.Equal(-digits[0].ScreenBounds.X, digits[^1].ScreenBounds.Max.X, 0.01);
        Assert.All(digits, digit => Assert.True(digit.Owner.Right.X > 0, "mirrored"));
    }

    [Fact]
    public void A_number_is_drawn_only_when_enabled_and_uses_the_colour_of_its_controller()
    {
        var number = NewNumber();
        number.Reset(8);
        Assert.Empty(Digits(number));

        number.a_bEnabled = true;
        number.Add(1);
        number.m_vColorCtrl!.Colour = Theme.Colours["danger"];
        number.UpdateColor();
        number.Add(1);
        Assert.Equal(10, number.a_iNumber);
        Assert.Equal([Theme.Colours["danger"], Theme.Colours["danger"]], Digits(number).Select(digit => digit.Colour));
    }

    [Theory]
    [InlineData(1205, 1250, "1,250", "+45", "success", 1)]
    [InlineData(5_000_000_045, 5_000_000_000, "5,000,000,000", "-45", "danger", -1)]
    [InlineData(7, 7, "7", "±0", "white", 0)]
    public void A_value_change_popup_shows_caption_new_value_and_difference(
        long before,
        long after,
        string value,
        string change,
        string colour,
        int arrow
    )
    {
        var popup = Show(before, after);
        game.Wait(1);

        var labels = popup
            .Owner.FindAll<Label>()
            .Where(label => label.Owner.Active)
            .OrderBy(label => label.ScreenBounds.X)
            .ToList();
        Assert.Equal(
            ["Gold", value, change],
            [labels[0].Text, labels[1].Text, string.Concat(labels.Skip(2).Select(label => label.Text))]
        );
        Assert.All(labels.Zip(labels.Skip(1)), pair =>
            Assert.True(pair.First.ScreenBounds.Max.X < pair.Second.ScreenBounds.X)
        );
        Assert.Equal(Theme.Colours[colour], popup.m_vChangeValueLabel!.Colour);
        Assert.Equal(arrow, popup.m_vArrow!.Owner.Active ? MathF.Round(popup.m_vArrow.Owner.Up.Y) : 0);
    }

    [Fact]
    public void The_value_change_popup_closes_by_itself()
    {
        Show(3, 4).m_vEndDelegate.m_vDelegates = [game.Note("ended")];
        game.WaitFor(() => game.Popups == 0);

        Assert.Equal(["ended"], game.Ran);
    }

    [Fact]
    public void A_reused_value_change_popup_shows_the_latest_change()
    {
        var popup = Show(0, 0);
        popup.ResetMiniGameValues(new KQ_DirectValueData { a_lAfterValue = 100 });
        popup.m_vTimerCtrl!.a_vTimer.a_fTime = 0;
        popup.ResetMiniGameValues(new KQ_DirectValueData { a_lBeforeValue = 100, a_lAfterValue = 90 });
        game.Wait(1);

        Assert.Equal("90", popup.a_vCurrentValueLabel!.Text);
        Assert.True(popup.m_vArrow!.Owner.Active);
    }

    private static List<Sprite> Digits(KQ_NumberCtrl number) =>
        [.. number.Owner.FindAll<Sprite>().Where(sprite => sprite.IsShown).OrderBy(sprite => sprite.ScreenBounds.X)];

    private KQ_NumberCtrl NewNumber() => game.Screen.AddPopup<KQ_NumberCtrl>("Prefabs/UI/Common/ui_number")!;

    private KQ_DirectValueCtrl Show(long before, long after)
    {
        var change = game.Screen.a_vDirectValueData;
        (change.a_strKey, change.a_lBeforeValue, change.a_lAfterValue) = ("text_key_resource_gold", before, after);
        game.Screen.AddDirectValueCtrl();
        return game.Screen.a_vDirectValueCtrl!;
    }
}
