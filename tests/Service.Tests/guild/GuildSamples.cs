using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class GuildSamples
{
    [Sample(KQ_API.kq_guild_create, MayBeForeign = ["strName", "strDescription"])]
    public static object CreateGuild(Caller caller) => new { strName = $"New{caller.Account}" };

    [Sample(KQ_API.kq_guild_save_invite, MayBeForeign = ["iGuildNo"])]
    public static object AskToJoin(Caller caller) =>
        new { btAction = GuildInviteAction.Ask, iGuildNo = CreateOtherGuild(caller) };

    [Sample(KQ_API.kq_guild_save_member)]
    public static object RaiseSkill(Caller caller) =>
        new
        {
            btAction = GuildMemberAction.RaiseSkill,
            iGuildNo = CreateOwnGuild(caller),
            iSkillID = 2,
        };

    [Sample(KQ_API.kq_guild_save_information)]
    public static object ChangeDescription(Caller caller)
    {
        CreateOwnGuild(caller);
        return new { strDescription = "Welcome" };
    }

    [Sample(KQ_API.kq_save_guild_notice_1)]
    public static object WritePost(Caller caller)
    {
        CreateOwnGuild(caller);
        return new { strTitle = "Hello", strBody = "All" };
    }

    private static int CreateOtherGuild(Caller caller) =>
        caller.Service.RunInTransaction(() =>
        {
            string name = $"Owner{caller.Account}";
            long owner = Veterans.CreatePlayer(caller.Service, name, level: 1, device: name).Account;
            return Guilds.JoinOrCreate(caller.Service, owner, $"Other{caller.Account}").Id;
        });

    private static int CreateOwnGuild(Caller caller) =>
        caller.Service.RunInTransaction(() =>
            Guilds.JoinOrCreate(caller.Service, caller.Account, $"Own{caller.Account}").Id
        );
}
