namespace Orvane.Service;

/// <summary>Lists the players whom somebody can invite to their room.</summary>
internal static class InviteList
{
    /// <summary>
    /// Sends the players in town who could enter the sender's room. The flags of the request say which of them are
    /// wanted: friends, guild members, or players who offer themselves to everybody ("Public") as mercenaries.
    /// </summary>
    [Receives]
    public static void SendCandidates(RoomMember sender, CS_INVITELIST_REQ request)
    {
        var requestedKinds = (KQ_MercenaryType)request.btType;
        var friends = Friends.GetFriends(sender.Service.Db, sender.Account);
        var guild = Guild.FindByMember(sender.Service, sender.Account);
        var answer = new CS_INVITELIST_ACK { btType = request.btType };

        var playersInTown = sender.Server.Members.Where(member =>
            Hires.IsTown(member.Room) && member.Pass.World == sender.Pass.World && member != sender
        );
        foreach (var player in playersInTown)
        {
            var relation = RelationTo(player);
            if (relation == KQ_MercenaryType.None || Invitations.IsHiredByAnotherHost(sender, player.Account))
                continue;

            var hero = Hero.FindCurrent(sender.Service, player.Account);
            if (hero == null || !sender.Room.Rules.CanHeroEnter(hero))
                continue;

            answer.lAccNo.Add(player.Account);
            answer.strName.Add(player.Pass.Nickname);
            answer.btClass.Add((byte)hero.ClassId);
            answer.lExp.Add(hero.Experience);
            answer.iBattleLevel.Add(hero.Record.a_vAverageRating?.a_iRatingCodeAndLevel ?? 0);
            answer.btMercenaryType.Add((byte)player.MercenaryType);
            answer.iGameDB.Add(player.Pass.World);
            answer.btRelation.Add((byte)relation);
        }

        sender.Connection.Send(answer);

        // Returns one of the requested kinds that applies to a player, or None.
        KQ_MercenaryType RelationTo(RoomMember player)
        {
            if (requestedKinds.HasFlag(KQ_MercenaryType.Friend) && friends.Contains(player.Account))
                return KQ_MercenaryType.Friend;
            if (requestedKinds.HasFlag(KQ_MercenaryType.Guild) && guild?.PositionOf(player.Account) != null)
                return KQ_MercenaryType.Guild;

            bool offersHelpToAll = player.MercenaryType.HasFlag(KQ_MercenaryType.Public);
            if (requestedKinds.HasFlag(KQ_MercenaryType.Public) && offersHelpToAll)
                return KQ_MercenaryType.Public;
            return KQ_MercenaryType.None;
        }
    }
}
