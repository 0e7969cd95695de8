using Orvane.Dev;

namespace Orvane.Game.Tests;

/// <summary>Tests a tool that tells developers what is under the mouse.</summary>
public sealed class SignpostTests
{
    [Fact]
    public void Signpost_describes_a_widget_its_layout_and_its_click_callbacks()
    {
        using var game = new ScreenClient();
        game.Screen.ShowMessage("Good evening");
        game.Settle();

        string[] lines = Signpost.Describe(game.Find("ok")!.Get<Widget>()!.ScreenBounds.Centre).Split('\n');

        // First comes the line of the layout file, then the place in the scene, and then what a click calls.
        Assert.StartsWith("Prefabs/Base/UI/Common/popup_msgbox(", lines[0]);
        Assert.Contains("popup_msgbox/board/one/ok", lines[1]);
        Assert.Contains(lines, line => line.StartsWith("Clicked: DestroyUI of KQ_GameObjCtrl on "));

        // When the message has closed, it is no longer described.
        game.Tap("ok");
        game.Settle();
        Assert.DoesNotContain("popup_msgbox", Signpost.Describe(Vector2.Zero));
    }
}
