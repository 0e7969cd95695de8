using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that a player who presses a button again and again, too fast to see what happens, pays at most once. Only the
/// first press may cost something, because the player means it.
/// </summary>
public sealed class FastPaymentScenarios : EveryButton
{
    [Fact]
    public void Fast_repeated_presses_on_any_button_pay_at_most_once()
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

                bool hasPrice = button.Owner.FindAbove<MisclickGuard>().Exists();
                if (byKey)
                    player.Framed = button.Owner;
                var hand = new Hand(player, byKey ? "Enter" : "mouse", button.Point);
                var had = CountBelongings();
                int payments = 0;
                hand.StrikeOn(pace: 6, seconds: 4, until: () =>
                {
                    var has = CountBelongings();
                    payments += has.Keys.Any(belonging => has[belonging] < had[belonging]) ? 1 : 0;
                    had = has;
                    return IsLoading || KQ_UIBase.a_vCurrentUI is KQ_PlayUI;
                });
                if (payments > (hasPrice ? 1 : 0))
                    mistakes.Add($"{place}: {button.Name} by {hand.Way}: {payments} payments");
                player.Pass(1.1f);
            }
        );
        Assert.True(mistakes.Count == 0, string.Join('\n', mistakes));
    }

    /// <summary>
    /// Counts the player's items and each resource. On the map, leaves out the points that stages cost, because players
    /// may start a stage there as fast as they like.
    /// </summary>
    private Dictionary<string, long> CountBelongings()
    {
        var belongings = Enum.GetValues<KQ_ResourceType>()
            .Distinct()
            .Where(resource => resource != adv_point || place!.Scene != KQ_Constant.m_strSceneStage)
            .ToDictionary(resource => resource.ToString(), player.Account.GetResources);
        belongings["items"] = player.Account.GetCharacterDB()!.a_vITEMs.Count;
        return belongings;
    }
}
