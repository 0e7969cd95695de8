namespace Orvane.Engine.Tests;

public sealed class CallbackTests : TestClient
{
    private readonly Younger target;

    public CallbackTests() => target = new SceneObject("target").Add<Younger>();

    [Theory]
    [InlineData("Pick", "none")]
    [InlineData("Pick", "int 1", 1)]
    [InlineData("Pick", "long 1", 1L)]
    [InlineData("Pick", "text a", "a")]
    [InlineData("Secret", "secret")]
    [InlineData("Speak", "younger")]
    [InlineData("Fill", "Friday True", 5)]
    [InlineData("Later", "started")]
    public void A_callback_selects_its_overload_by_argument_count_and_then_by_type(
        string name,
        string expected,
        params object[] values
    )
    {
        Assert.True(new Callback(target, name, values).Run());
        Assert.Equal(expected, target.Said);
    }

    [Theory]
    [InlineData("Pick", "more than one operation Pick(Byte)", (byte)1)]
    [InlineData("Gone", "no operation Gone()")]
    [InlineData("Break", "The operation Break of Younger on \"target\"")]
    public void A_callback_that_cannot_run_is_logged_and_does_not_stop_the_next_one(
        string name,
        string logged,
        params object[] values
    )
    {
        ExpectError(logged);

        new List<Callback> { new(target, name, values), new(target, "Speak") }.Run();

        Assert.Equal("younger", target.Said);
    }

    [Fact]
    public void A_callback_on_a_destroyed_target_does_nothing()
    {
        var callback = new Callback(target, "Speak");
        target.Owner.DestroyNow();

        Assert.False(callback.Run());
        Assert.Equal("", target.Said);
    }

    [Fact]
    public void Callbacks_can_change_the_list_they_run_from()
    {
        target.List.AddRange([new(target, "Refill") { Once = true }, new(target, "Pick", 7)]);

        target.List.Run();
        Assert.Equal("int 7", target.Said);
        target.List.Run();
        Assert.Equal("younger", target.Said);
    }

    private class Elder : Component
    {
        public string Said = "";

        public virtual void Speak() => Said = "elder";

        public void Pick(long value) => Said = $"long {value}";

        private void Secret() => Said = "secret";
    }

    private sealed class Younger : Elder
    {
        public readonly List<Callback> List = [];

        public override void Speak() => Said = "younger";

        public void Pick() => Said = "none";

        public void Pick(int value) => Said = $"int {value}";

        public void Pick(string value) => Said = $"text {value}";

        public void Fill(DayOfWeek day, bool flag = true) => Said = $"{day} {flag}";

        public void Break() => throw new InvalidOperationException();

        public void Refill()
        {
            List.Clear();
            List.Add(new Callback(this, nameof(Speak)));
        }

        public IEnumerator Later()
        {
            Said = "started";
            yield return null;
        }
    }
}
