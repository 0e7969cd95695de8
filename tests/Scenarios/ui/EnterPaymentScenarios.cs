using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>Checks that players who only press Enter don't spend odin by accident.</summary>
public sealed class EnterPaymentScenarios() : EveryButton(wealth: [.. Keys.Select(static key => (key, 0L))])
{
    /// <summary>Without these, players pay odin for what usually costs a key.</summary>
    private static readonly KQ_ResourceType[] Keys = [daily_key, arena_key, raid_key, kaya_key, Territory_key];

    /// <summary>
    /// Buttons that show no price, but that players press to spend odin. Each "plus" leads to goods that cost odin.
    /// "Confirm" answers a question that has named the price.
    /// </summary>
    private static readonly string[] ButtonsForOdin =
    [
        "ancientTicket/plus",
        "life/plus",
        "shelf/expand",
        "two/confirm",
    ];

    /// <summary>Players who want to leave a window quickly press Enter until it closes, without reading.</summary>
    [Fact]
    public void Pressing_only_Enter_in_a_new_window_spends_no_odin()
    {
        List<string> buttonsThatLeadToPayments = [];

        // Try every button of the town, the menus and their windows, first by mouse and then by key.
        ForEachButton(
            (button, byKey) =>
            {
                // Players who press a button with a price in odin want to pay, so what it opens may take odin.
                bool isForOdin = ShowsOdin(button.Owner) || ButtonsForOdin.Any(button.Name.EndsWith);
                bool hasOpened = TryOpen(button, byKey);
                if (!hasOpened || isForOdin)
                    return;

                long oldOdin = player.Account.a_lOdin;
                PressEnterSeveralTimes();
                if (player.Account.a_lOdin < oldOdin)
                    buttonsThatLeadToPayments.Add($"{place}: {button.Name} by {(byKey ? "key" : "mouse")}");
            }
        );

        Assert.True(buttonsThatLeadToPayments.Count == 0, string.Join('\n', buttonsThatLeadToPayments));
    }

    private static bool ShowsOdin(SceneObject button) =>
        button.FindAll<Sprite>().Exists(sprite => sprite.SpriteName == "icon_odin" && sprite.Owner.ActiveInTree);

    /// <summary>Presses Enter up to five times, but stops when that has left the scene.</summary>
    private void PressEnterSeveralTimes()
    {
        for (int press = 0; press < 5 && !IsLoading && !IsInFight; press++)
        {
            player.Wait(0.5f);
            player.Press(Key.Enter);
        }

        player.Wait(0.5f);
    }
}
