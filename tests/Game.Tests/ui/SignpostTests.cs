using Orvane.Dev;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the signpost, a tool that tells developers what is under the mouse. Here, a message with an "ok" button is
/// open.
/// </summary>
public sealed class SignpostTests : IDisposable
{
    private readonly ScreenClient game = new();

    public SignpostTests()
    {
        game.Screen.ShowMessage("Good evening");
        game.WaitForAnimations();
    }

    public void Dispose() => game.Dispose();

    [Fact]
    public void Signpost_says_where_a_button_comes_from_and_what_a_click_calls()
    {
        var placeOfButton = game.Widget("ok").Get<Widget>()!.ScreenBounds.Centre;

        string[] lines = Signpost.Describe(placeOfButton).Split('\n');

        // The first line names the layout file, and the second one the place in the scene.
        Assert.StartsWith("Prefabs/Base/UI/Common/popup_msgbox(", lines[0]);
        Assert.Contains("popup_msgbox/board/one/ok", lines[1]);

        // A click closes the popup.
        Assert.Contains(lines, line => line.StartsWith("Clicked: DestroyUI of KQ_GameObjCtrl on "));
    }

    [Fact]
    public void Signpost_does_not_describe_a_message_that_has_closed()
    {
        var middleOfScreen = Vector2.Zero;
        Assert.Contains("popup_msgbox", Signpost.Describe(middleOfScreen));

        // This closes the message.
        game.Tap("ok");
        game.WaitForAnimations();

        Assert.DoesNotContain("popup_msgbox", Signpost.Describe(middleOfScreen));
    }
}
