namespace Orvane.Scenarios;

/// <summary>
/// Checks that a player who presses a button again and again pays at most once. Before they pay again, they have to
/// pause.
/// </summary>
public sealed class FastPaymentScenarios : EveryButton
{
    /// <param name="pace">
    /// Presses per second. At 2, players see what each press does, so they may also pay in a window that the button
    /// opens. At 6, only a button with a price may cost something.
    /// </param>
    [Theory]
    [InlineData(6)]
    [InlineData(2)]
    public void Repeated_presses_on_any_button_pay_at_most_once(int pace)
    {
        List<string> mistakes = [];
        TryAll(
            (found, byKey) =>
            {
                // The windows that this button opens are tested, too.
                if (!byKey)
                    Opens(found, byKey);
                player.Pass(1.1f);
                var button = FindAgain(found.Name);
                if (button.Owner == null)
                    return;

                bool mayPay = pace == 2 || button.Owner.FindAbove<MisclickGuard>().Exists();
                if (byKey)
                    player.Framed = button.Owner;
                var hand = new Hand(player, byKey ? "Enter" : "mouse", button.Point);
                var had = CountBelongings();
                int payments = 0;
                hand.StrikeOn(pace, seconds: 4, until: () =>
                {
                    var has = CountBelongings();
                    payments += has.Keys.Any(belonging => has[belonging] < had[belonging]) ? 1 : 0;
                    had = has;
                    return IsLoading || KQ_UIBase.a_vCurrentUI is KQ_PlayUI;
                });
                if (payments > (mayPay ? 1 : 0))
                    mistakes.Add($"{place}: {button.Name} by {hand.Way}: {payments} payments");
                player.Pass(1.1f);
            }
        );
        Assert.True(mistakes.Count == 0, string.Join('\n', mistakes));
    }

    /// <summary>Counts the player's items and each resource.</summary>
    private Dictionary<string, long> CountBelongings()
    {
        var belongings = Enum.GetValues<KQ_ResourceType>()
            .Distinct()
            .ToDictionary(resource => resource.ToString(), player.Account.GetResources);
        belongings["items"] = player.Account.GetCharacterDB()!.a_vITEMs.Count;
        return belongings;
    }
}
