namespace Orvane.Service;

/// <summary>Whose statue stands in the town of a world. The first champion is its strongest resident.</summary>
public static class Champion
{
    public static Hero? Of(LocalService service, int world) => Hero.Current(
        service,
        service.Db.Scalar<long>($"SELECT min(serial) FROM account JOIN resident ON account = serial WHERE world = {world}"));

    /// <summary>No row while there is none. The title can change hands at each full hour.</summary>
    [Answers(KQ_API.kq_load_arena_champion)]
    internal static Reply Load(WebCall call) => Reply.Bare().Table(Of(call.Service, call.World) is not { } hero ? [] :
    [
        new Row
        {
            ["Char No"] = hero.Serial,
            ["NickName"] = Account.Any(call.Db, hero.Account)!.Nickname,
            ["GameDB"] = call.World,
            ["Rank Second"] = (int)(call.Now.Date.AddHours(call.Now.Hour + 1) - call.Now).TotalSeconds + 1,
        },
    ]);

    [Answers(KQ_API.kq_load_arena_champion_info)]
    internal static Reply Describe(WebCall call)
    {
        var hero = Hero.Any(call.Service, call.Long("lCharNo")) ?? throw new Refusal();
        var (record, guild) = (hero.Record, Guilds.BadgeOf(call.Db, hero.Account));
        var head = new Row
        {
            ["EXP"] = hero.Experience, ["CLASS ID"] = hero.ClassId, ["Guild Name"] = guild.Name, ["Guild Symbol"] = guild.Symbol,
        };
        var worn = record.a_vITEMs.OfType<KQ_GearItem>().Where(item => record.IsEquipped(item, record.a_eGearSetID));
        return new Reply(head).Table(worn.Select(FriendLists.RowOf));
    }
}
