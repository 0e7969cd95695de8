namespace Orvane.Scenarios;

public sealed class DoublePaymentScenarios : EveryButton
{
    /// <summary>Each click may buy something, but the second one of a double click must not buy it again.</summary>
    [Fact]
    public void A_double_click_on_any_button_spends_odin_only_once()
    {
        List<string> buttonsThatPayTwice = [];
        int buttonsThatPay = 0;

        // Try every button of the town, the menus and their windows, first by mouse and then by key.
        ForEachButton(
            (button, byKey) =>
            {
                // If the button opens a window, the double click hits a button of that window.
                TryOpen(button, byKey);
                player.Wait(0.4f);
                string device = byKey ? "Enter" : "mouse";
                int payments = DoubleClickAndCountPayments(new Hand(player, device, button.Point));

                if (payments > 0)
                    buttonsThatPay++;
                if (payments > 1)
                    buttonsThatPayTwice.Add($"{place}: {button.Name} by {device}");
            }
        );

        Assert.True(buttonsThatPayTwice.Count == 0, string.Join('\n', buttonsThatPayTwice));

        // Make sure that the test has found the buttons that cost odin, such as in the shop, the bag and the skills.
        Assert.InRange(buttonsThatPay, 4, 100);
    }

    /// <summary>Clicks twice, and returns how often the player's odin has become less.</summary>
    private int DoubleClickAndCountPayments(Hand hand)
    {
        int payments = 0;
        long lastOdin = player.Account.a_lOdin;
        player.Stepped += CountPayment;
        hand.PressRepeatedly(pressesPerSecond: 6, seconds: 0.3f, until: () => IsLoading || IsInFight);

        // The service may not have answered the second click yet.
        player.Wait(0.3f);
        player.Stepped -= CountPayment;
        return payments;

        void CountPayment(float frameSeconds)
        {
            long odin = player.Account.a_lOdin;
            if (odin < lastOdin)
                payments++;
            lastOdin = odin;
        }
    }
}
