namespace Orvane.Service;

/// <summary>
/// A field on which all players can fight each other or watch. It is closed while a free fight is announced or takes
/// place.
/// </summary>
[RulesFor(KQ_StageType.melee, IsOpenField = true)]
internal sealed class MeleeRules : RoomRules
{
    /// <summary>
    /// How long clients have to leave a room that has closed. They do so by themselves. Those that are still connected
    /// after this time are disconnected.
    /// </summary>
    public static readonly TimeSpan TimeToLeave = TimeSpan.FromSeconds(10);

    // The accounts of all players who fight. All others watch.
    private readonly HashSet<long> fighting = [];

    // The last reply to each player who has challenged another one.
    private readonly Dictionary<long, CC_MELEE_BATTLE_REQUEST_REPLY> challengeReplies = [];

    public override int MaxPlayers => KQ_Constant.m_iMeleeMaximum;

    public static bool IsOpen(LocalService service) =>
        FieldHours.GetFreeFightStatus(service) == KQ_FreeFightStatusType.normal;

    public static void DisconnectAll(Room room)
    {
        foreach (var member in room.Members.ToList())
            member.Connection.Close(atOnce: false, forGood: true);
    }

    public override LoginResult CheckEntry(RoomJoinRequest joinRequest) =>
        IsOpen(Service) ? base.CheckEntry(joinRequest) : LoginResult.Unknown;

    /// <summary>Returns the smaller team. Teams only decide where players start.</summary>
    public override byte ChooseTeam(RoomJoinRequest joinRequest)
    {
        byte[] teams = [RivalTeam, HeroTeam];
        return teams.MinBy(team => Room.CountPlayers(team));
    }

    /// <summary>
    /// Repeats the last reply to the player's challenge, because it could have been lost with the connection. Clients
    /// ignore a reply that they already know. If the challenged player no longer fights, an accepted challenge is not
    /// repeated.
    /// </summary>
    public override void OnReady(RoomMember member)
    {
        base.OnReady(member);
        bool hasReply = challengeReplies.Remove(member.Account, out var reply);
        if (!hasReply)
            return;

        bool isStillValid = !reply!.m_bBattle || fighting.Contains(reply.m_lUnitID);
        if (isStillValid)
            member.Connection.Send(new CS_BROADCASTING(reply));
    }

    public override void OnLeft(RoomMember member) => fighting.Remove(member.Account);

    /// <summary>
    /// Notes who fights and who only watches, from the records that clients send to each other. Returns false for a
    /// record with an unknown role, which is not passed on.
    /// </summary>
    public override bool TryPrepareRelay(RoomMember sender, CC_RECORD record)
    {
        if (record is CC_ENTER)
        {
            fighting.Add(sender.Account);
            return true;
        }

        if (record is not CC_MELEE_WATCH roleChange)
            return true;

        // Players who begin to fight are not added here, because they also send a CC_ENTER.
        var role = (KQ_MeleeBattleType)roleChange.m_btMeleeBattleType;
        if (role == KQ_MeleeBattleType.Watch)
            fighting.Remove(sender.Account);
        return role is KQ_MeleeBattleType.Watch or KQ_MeleeBattleType.Battle;
    }

    /// <summary>Keeps the reply to a challenge, in case the challenger has just lost the connection.</summary>
    public override void OnPrivateRecord(long target, CC_RECORD record)
    {
        if (record is CC_MELEE_BATTLE_REQUEST challenge)
            challengeReplies.Remove(challenge.m_lUnitID);
        else if (record is CC_MELEE_BATTLE_REQUEST_REPLY reply)
            challengeReplies[target] = reply;
    }

    /// <summary>Refuses damage by players who only watch, and damage to them.</summary>
    public override bool IsActionAllowed(RoomMember sender, CS_DEFEND_REQ request)
    {
        if (request.m_btAction != KQ_DefendAction.Damage)
            return true;

        bool isAttackerWatching = IsWatching(request.m_btAttackTYPE, request.m_lAttackHost);
        bool isTargetWatching = IsWatching(request.m_btTargetTYPE, request.m_lTargetID);
        return !isAttackerWatching && !isTargetWatching;
    }

    /// <summary>Players of the same team can fight each other here too.</summary>
    public override bool AreAllies(Fighter one, Fighter other) => false;

    /// <summary>Closes the rooms when a free fight is announced or begins.</summary>
    [EventListener]
    internal static void CloseForFreeFight(PhaseBegan began)
    {
        if (began.Occurrence.Row.Name != FieldHours.FreeFightName)
            return;

        foreach (var field in began.Service.RoomServer.GetRooms<MeleeRules>())
            field.Room.After(TimeToLeave, () => DisconnectAll(field.Room));
    }

    private bool IsWatching(byte unitType, long id) => unitType == (byte)KQ_UnitType.Char && !fighting.Contains(id);
}
