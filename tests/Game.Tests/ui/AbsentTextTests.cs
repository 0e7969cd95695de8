namespace Orvane.Game.Tests;

/// <summary>Checks that tests notice a text that must not be there.</summary>
public sealed class AbsentTextTests : IDisposable
{
    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    /// <summary>Tests call IsTextAbsent to make sure that a text is not on the screen.</summary>
    [Fact]
    public void A_text_on_the_screen_is_recognised_by_its_key_even_if_it_contains_a_name()
    {
        // The text is "{0} has left." At first, it is not on the screen.
        const string SomeoneHasLeft = "text_key_chat_notice_player_leave";
        Assert.True(game.IsTextAbsent(SomeoneHasLeft));

        game.Screen.ShowMessage(Localization.Format(SomeoneHasLeft, "Brenna"));
        game.Wait(0.5f);

        Assert.False(game.IsTextAbsent(SomeoneHasLeft));
    }

    /// <summary>A text that no longer exists is never on the screen, so such a test would prove nothing.</summary>
    [Fact]
    public void A_test_that_looks_for_a_deleted_text_fails() =>
        Assert.Throws<TestFailure>(() => game.IsTextAbsent("text_key_deleted"));
}
