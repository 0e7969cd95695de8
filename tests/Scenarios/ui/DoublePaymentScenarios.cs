namespace Orvane.Scenarios;

public sealed class DoublePaymentScenarios : EveryButton
{
    [Fact]
    public void A_double_click_on_any_button_spends_Odin_only_once()
    {
        List<string> costly = [];
        int paid = 0;
        TryAll(
            (button, byKey) =>
            {
                // The windows that this button opens are tested, too.
                Opens(button, byKey);
                player.Wait(0.4f);
                long had = player.Account.a_lOdin;
                int payments = 0;
                new Hand(player, byKey ? "Enter" : "mouse", button.Point).PressRepeatedly(6, 0.3f, until: () =>
                {
                    long has = player.Account.a_lOdin;
                    payments += has < had ? 1 : 0;
                    had = has;
                    return IsLoading || KQ_UIBase.a_vCurrentUI is KQ_PlayUI;
                });
                paid += Math.Min(1, payments);
                if (payments > 1)
                    costly.Add($"{place}: {button.Name} by {(byKey ? "key" : "mouse")}");
            }
        );
        Assert.True(costly.Count == 0, string.Join('\n', costly));
        Assert.InRange(paid, 5, 100);
    }
}
