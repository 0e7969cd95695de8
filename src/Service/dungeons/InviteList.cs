using static Orvane.Game.KQ_MercenaryType;

namespace Orvane.Service;

/// <summary>
/// Whom a player could ask into his room: those in town who may enter it and are his friends, of his guild, or on offer to anybody.
/// </summary>
internal static class InviteList
{
    [Receives]
    public static void List(Member sender, CS_INVITELIST_REQ request)
    {
        var (answer, friends) = (new CS_INVITELIST_ACK { btType = request.btType }, Friends.Of(sender.Service.Db, sender.Account));
        var guild = Guild.Of(sender.Service, sender.Account);
        var inTown = sender.Server.Members.Where(other =>
            other.Group.Key is { Type: GROUP_TYPE.GAME_ROOM, Map: 0 } && other.Pass.World == sender.Pass.World && other != sender);
        foreach (var other in inTown)
        {
            bool Is(KQ_MercenaryType kind) => (request.btType & (int)kind) != 0;
            var relation = Is(Friend) && friends.Contains(other.Account) ? Friend
                : Is(KQ_MercenaryType.Guild) && guild?.PositionOf(other.Account) != null ? KQ_MercenaryType.Guild
                : Is(Public) && (other.MercenaryType & Public) != 0 ? Public
                : None;
            if (relation == None || Invitations.IsTaken(sender, other.Account)
                || Hero.Current(sender.Service, other.Account) is not { } hero || !sender.Group.Rules.Suits(hero))
                continue;
            answer.lAccNo.Add(other.Account);
            answer.strName.Add(other.Pass.Nickname);
            answer.btClass.Add((byte)hero.ClassId);
            answer.lExp.Add(hero.Experience);
            answer.iBattleLevel.Add(hero.Record.a_vAverageRating?.a_iRatingCodeAndLevel ?? 0);
            answer.btMercenaryType.Add((byte)other.MercenaryType);
            answer.iGameDB.Add(other.Pass.World);
            answer.btRelation.Add((byte)relation);
        }

        sender.Connection.Send(answer);
    }
}
