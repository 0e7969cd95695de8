namespace Orvane.Scenarios;

/// <summary>
/// Checks that repeated presses on a button never spend Odin twice, and that a confirmation popup that opens right
/// after a payment costs nothing.
/// </summary>
public sealed class DoublePaymentScenarios : EveryButton
{
    [Fact]
    public void Repeated_presses_on_any_button_spend_Odin_only_once()
    {
        List<string> costly = [];
        int paid = 0,
            free = 0;
        TryAll(
            (button, byKey) =>
            {
                Opens(button, byKey);

                // If this has cost something, the player has to pause before they can pay again.
                player.Pass(1.1f);
                long had = player.Account.a_lOdin;
                int payments = 0;
                long[]? wealthAsked = null;
                new Hand(player, byKey ? "Enter" : "mouse", button.Point).StrikeOn(4, 3, until: () =>
                {
                    long has = player.Account.a_lOdin;
                    payments += has < had ? 1 : 0;
                    had = has;
                    if (wealthAsked != null && Wealth().Zip(wealthAsked).Any(static pair => pair.First < pair.Second))
                        costly.Add($"{place}: {button.Name} asks as if it were free");
                    wealthAsked =
                        player.Front != null && player.Seek("two/confirm")?.Get<MisclickGuard>() is { IsShown: false }
                            ? Wealth()
                            : null;
                    free += wealthAsked != null ? 1 : 0;
                    return IsLoading || KQ_UIBase.a_vCurrentUI is KQ_PlayUI;
                });
                paid += Math.Min(1, payments);
                if (payments > 1)
                    costly.Add($"{place}: {button.Name} by {(byKey ? "key" : "mouse")}: {payments} payments");
            }
        );
        Assert.True(costly.Count == 0, string.Join('\n', costly));
        Assert.InRange(paid, 5, 100);
        Assert.InRange(free, 5, 1000);
    }

    private long[] Wealth() =>
        [
            player.Account.GetCharacterDB()!.a_vITEMs.Count,
            .. Enum.GetValues<KQ_ResourceType>().Select(player.Account.GetResources),
        ];
}
