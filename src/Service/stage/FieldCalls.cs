namespace Orvane.Service;

/// <summary>What a player takes home from a stage that he leaves in the middle of play.</summary>
internal static class FieldCalls
{
    // The service does not see the fight, so it only keeps out what no day on a field could earn.
    private const long MostGold = 100_000_000;
    private const long MostExperience = 5_000_000;

    /// <summary>The client names the new balances, not the gains, so that saving twice pays once.</summary>
    [Answers(KQ_API.kq_save_stageresource_result)]
    public static Reply Save(WebCall call)
    {
        var hero = Hero.HeldBy(call);
        var ledger = call.LedgerOf(hero.Account);
        var (experience, gold, heldGold) = (call.Long("lExp"), call.Long("lGold"), ledger.Amount(KQ_ResourceType.gold));
        Refusal.Unless(Rises(hero.Experience, experience, MostExperience) && Rises(heldGold, gold, MostGold));
        ledger.AddExperience(hero, experience - hero.Experience);
        ledger.Pay(KQ_ResourceType.gold, gold - heldGold);
        return new Reply().Table(new Row { ["Levelup Mail"] = ledger.MailNotice });
    }

    private static bool Rises(long from, long to, long most) => to >= from && to - from <= most;
}
