namespace Orvane.Scenarios;

public sealed class DoublePaymentScenarios : EveryButton
{
    [Fact]
    public void A_double_click_on_any_button_spends_Odin_only_once()
    {
        List<string> buttonsThatPayTwice = [];
        int buttonsThatPay = 0;

        // Press every button of the town, the menus and their windows, by mouse and by key.
        ForEachButton(
            (button, byKey) =>
            {
                string device = byKey ? "Enter" : "mouse";

                // The double click hits what this button opens, or the button itself if it opens nothing.
                TryOpen(button, byKey);
                player.Wait(0.4f);
                int payments = CountPaymentsOfDoubleClick(new Hand(player, device, button.Point));

                if (payments > 0)
                    buttonsThatPay++;
                if (payments > 1)
                    buttonsThatPayTwice.Add($"{place}: {button.Name} by {device}");
            }
        );

        Assert.True(buttonsThatPayTwice.Count == 0, string.Join('\n', buttonsThatPayTwice));

        // Make sure that the test has found the buttons that cost odin.
        Assert.InRange(buttonsThatPay, 5, 100);
    }

    /// <summary>Clicks twice, and returns how often the player's odin has become less.</summary>
    private int CountPaymentsOfDoubleClick(Hand hand)
    {
        int payments = 0;
        long lastOdin = player.Account.a_lOdin;
        player.Stepped += CountPayment;
        hand.PressRepeatedly(pace: 6, seconds: 0.3f, until: () => IsLoading || IsInFight);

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
