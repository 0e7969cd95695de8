using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class GuildSamples
{
    [Sample(KQ_API.kq_guild_create, MayBeForeign = ["strName", "strDescription"])]
    public static object Found(Caller caller) => new { strName = $"New{caller.Account}" };

    [Sample(KQ_API.kq_guild_save_invite, MayBeForeign = ["iGuildNo"])]
    public static object Join(Caller caller) =>
        new
        {
            btAction = GuildInviteAction.Ask,
            iGuildNo = caller.Service.RunInTransaction(() =>
                Guilds
                    .JoinOrCreate(
                        caller.Service,
                        Veterans
                            .CreatePlayer(caller.Service, $"Host{caller.Account}", 1, $"host{caller.Account}")
                            .Account,
                        $"Inn{caller.Account}"
                    )
                    .Id
            ),
        };

    [Sample(KQ_API.kq_guild_save_member)]
    public static object RaiseSkill(Caller caller) =>
        new
        {
            btAction = GuildMemberAction.RaiseSkill,
            iGuildNo = Own(caller),
            iSkillID = 2,
        };

    [Sample(KQ_API.kq_guild_save_information)]
    public static object Describe(Caller caller)
    {
        Own(caller);
        return new { strDescription = "Welcome" };
    }

    [Sample(KQ_API.kq_save_guild_notice_1)]
    public static object Post(Caller caller)
    {
        Own(caller);
        return new { strTitle = "Hello", strBody = "All" };
    }

    private static int Own(Caller caller) =>
        caller.Service.RunInTransaction(() =>
            Guilds.JoinOrCreate(caller.Service, caller.Account, $"Own{caller.Account}").Id
        );
}
