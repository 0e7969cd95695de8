namespace Orvane.Service;

/// <summary>What a player takes home from a stage that he leaves in the middle of play.</summary>
internal static class FieldCalls
{
    private const int Refused = -1;

    // The service does not see the fight, so it only keeps out what no day on a field could earn.
    private const long MostGold = 100_000_000;
    private const long MostExperience = 5_000_000;

    /// <summary>The client names the new balances, not the gains, so that saving twice pays once.</summary>
    [Answers(KQ_API.kq_save_stageresource_result)]
    public static Reply Save(WebCall call)
    {
        long account = Account.HeldBy(call, "lAccountNo").Serial;
        var (character, experience, gold) = (call.Long("lCharNo"), call.Long("lExp"), call.Long("lGold"));
        if (call.Db.Scalar<long?>($"SELECT exp FROM character WHERE serial = {character} AND account = {account}") is not { } held
            || !Rises(held, experience, MostExperience)
            || !Rises(Resources.Amount(call.Db, account, KQ_ResourceType.gold), gold, MostGold))
            return new Reply(Refused);

        call.Db.Execute($"UPDATE character SET exp = {experience} WHERE serial = {character}");
        Resources.Set(call, account, KQ_ResourceType.gold, gold);
        return new Reply().Table(new Row { ["Levelup Mail"] = 0 });
    }

    private static bool Rises(long from, long to, long most) => to >= from && to - from <= most;
}
