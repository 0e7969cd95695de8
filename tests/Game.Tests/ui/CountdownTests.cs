namespace Orvane.Game.Tests;

public sealed class CountdownTests : IDisposable
{
    private readonly ScreenClient client = new();

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData("form='clock'", 249, "04:09")]
    [InlineData("form='clock'", 90_249, "25:04:09")]
    [InlineData("form='seconds'", 4.2, "5")]
    [InlineData("form='units' key='text_key_remain_time'", 183_900, "2d 3h left")]
    [InlineData("form='minutes' key='text_key_remain_time'", 183_959, "2d 3h 5m left")]
    [InlineData("form='minutes'", 59, "Under a minute")]
    [InlineData("form='longClock'", -3, "00:00:00")]
    public void It_words_the_time(string form, double seconds, string text)
    {
        Make(form).RunFor(seconds);
        Assert.Equal(text, client.TextOf("time"));
    }

    [Fact]
    public void It_writes_once_a_second_and_finishes_once()
    {
        var countdown = Make("");
        var label = countdown.Owner.Get<Label>()!;
        countdown.Finished.Add(client.Note("over"));
        countdown.RunFor(3);

        var texts = new HashSet<string>(ReferenceEqualityComparer.Instance);
        for (int frame = 0; frame < 240; frame++, client.Step())
            texts.Add(label.Text);

        Assert.Equal(["00:03", "00:02", "00:01", "00:00"], texts);
        Assert.Equal(["over"], client.Ran);
    }

    [Fact]
    public void It_makes_no_garbage_while_its_text_stays()
    {
        var countdown = Make("");
        countdown.Wording = left => $"{left.Minutes} and {left.Seconds}";
        countdown.RunFor(3600);
        Assert.Equal(0, client.BytesOfFrames(seconds: 0.001f));
    }

    private CountdownLabel Make(string form) =>
        client.Make($"""<label name="time"><CountdownLabel {form} /></label>""", client.Screen.a_vRootUI).Get<CountdownLabel>()!;
}
