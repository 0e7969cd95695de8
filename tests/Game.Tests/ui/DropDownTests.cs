namespace Orvane.Game.Tests;

public sealed class DropDownTests
{
    [Fact]
    public void A_drop_down_changes_only_for_another_choice_and_every_exit_closes_its_list()
    {
        using var client = new ScreenClient();
        var choice = client
            .Make("""<use template="Prefabs/UI/Common/ui_dropdown" at="bottom" />""", client.Screen.a_vRootUI)
            .Get<DropDown>()!;
        choice.SetChoices(Enumerable.Range(0, 30).Select(number => $"Choice {number}"), 2);
        choice.Changed.Add(client.Note("changed"));

        Action[] waysOut =
        [
            client.Back,
            () => client.TapAt(new Vector2(500, 0)),
            () => client.TapInRow("Choice 2"),
            () => client.TapInRow("Choice 25"),
        ];
        foreach (var leave in waysOut)
        {
            client.Tap("ui_dropdown");
            client.Wait(0.6f);
            Assert.Equal(1, client.Popups);
            leave();
            client.Wait(0.6f);
            Assert.Equal(0, client.Popups);
        }

        Assert.Equal((25, "Choice 25", 1), (choice.Index, client.TextOf("ui_dropdown"), client.Ran.Count));
    }
}
