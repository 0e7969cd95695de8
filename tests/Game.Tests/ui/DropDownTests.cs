namespace Orvane.Game.Tests;

/// <summary>Tests a field that opens a list of choices when it is tapped.</summary>
public sealed class DropDownTests : IDisposable
{
    private const int CurrentChoice = 2;

    private readonly ScreenClient client = new();
    private readonly DropDown dropDown;

    public DropDownTests()
    {
        dropDown = client
            .CreateFromLayout(
                """<use template="Prefabs/UI/Common/ui_dropdown" at="bottom" />""",
                client.Screen.a_vRootUI
            )
            .Get<DropDown>()!;

        dropDown.SetChoices(Enumerable.Range(0, 30).Select(number => $"Choice {number}"), CurrentChoice);
        dropDown.Changed.Add(client.CallbackNamed("changed"));
    }

    public void Dispose() => client.Dispose();

    [Fact]
    public void Another_choice_closes_the_list_of_a_drop_down_field_and_is_reported()
    {
        OpenList();
        client.TapInRow("Choice 25");
        CheckThatTheListIsClosed();

        // The field shows the new choice.
        Assert.Equal(25, dropDown.Index);
        Assert.Equal("Choice 25", client.TextOf("ui_dropdown"));
        Assert.Equal(["changed"], client.CallbacksThatRan);
    }

    [Fact]
    public void The_list_of_a_drop_down_field_can_be_closed_without_a_change()
    {
        // Press Escape.
        OpenList();
        client.PressEscape();
        CheckThatTheListIsClosed();

        // Tap beside the list.
        OpenList();
        client.TapAt(new Vector2(500, 0));
        CheckThatTheListIsClosed();

        // Tap the current choice.
        OpenList();
        client.TapInRow($"Choice {CurrentChoice}");
        CheckThatTheListIsClosed();

        // The choice is still the same, and no change was reported.
        Assert.Equal(CurrentChoice, dropDown.Index);
        Assert.Empty(client.CallbacksThatRan);
    }

    private void OpenList()
    {
        client.Tap("ui_dropdown");
        client.Wait(0.6f);
        Assert.Equal(1, client.OpenPopupCount);

        // The list marks the current choice.
        var markedRow = Assert.Single(Scenes.FindAll<Button>(), button => button.Chosen);
        Assert.Equal($"Choice {dropDown.Index}", markedRow.Caption!.PlainText);
    }

    private void CheckThatTheListIsClosed()
    {
        client.Wait(0.6f);
        Assert.Equal(0, client.OpenPopupCount);
    }
}
