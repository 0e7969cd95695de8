namespace Orvane.Service;

/// <summary>A duel between two players. The first one who dies, gives up, leaves or fails to appear loses.</summary>
[RulesFor(KQ_StageType.realtimeduel)]
internal class DuelRules : RoomRules
{
    /// <summary>How long a player waits for the opponent to appear.</summary>
    private static readonly TimeSpan MaxWait = TimeSpan.FromSeconds(30);

    // Account of the player who has lost, or null until the duel is decided.
    private long? loser;

    public override int MaxFuryMultiplier => 3;

    public override bool HasPlaceFor(RoomJoinRequest joinRequest) =>
        AllowedAccounts != null && AllowedAccounts.Contains(joinRequest.Account);

    public override LoginResult CheckEntry(RoomJoinRequest joinRequest)
    {
        // Losing the connection loses the duel, so nobody can come back to it.
        bool hasLost = joinRequest.IsReconnect || joinRequest.Account == loser;
        return hasLost ? LoginResult.Over : base.CheckEntry(joinRequest);
    }

    public override byte ChooseTeam(RoomJoinRequest joinRequest) => (byte)AllowedAccounts!.IndexOf(joinRequest.Account);

    /// <summary>
    /// Ends the duel if the opponent has already lost, for example by leaving, or does not appear in time.
    /// </summary>
    public override void OnReady(RoomMember member)
    {
        base.OnReady(member);
        long opponent = AllowedAccounts![1 - member.Team];
        if (loser == opponent)
            SendLeaveNotice(opponent);
        else
            Room.After(MaxWait, () => DefeatIfAbsent(opponent));
    }

    public override void OnLeft(RoomMember member) => TryDecide(member.Account);

    /// <summary>
    /// Decides the duel when a player gives up. After the end, the message is dropped, because it would tell the
    /// opponent another result.
    /// </summary>
    public override bool TryPrepareRelay(RoomMember sender, CC_RECORD record) =>
        record is not CC_ARENAGIVEUP || TryDecide(sender.Account);

    /// <summary>
    /// Allows only damage, and only until the duel is decided. There are no potions and no revivals, so players can set
    /// their health only once, at the beginning.
    /// </summary>
    public override bool IsActionAllowed(RoomMember sender, CS_DEFEND_REQ request)
    {
        if (request.m_btAction == KQ_DefendAction.SetHP)
        {
            bool hasHealth = sender.Fighter.MaxHealth != 0;
            return !hasHealth;
        }

        return request.m_btAction == KQ_DefendAction.Damage && loser == null;
    }

    public override void OnKilled(Fighter victim, Fighter? killer) => Defeat(victim.Id);

    /// <summary>
    /// Decides that a player has lost, and tells both clients that this player gives up. So the duel ends even for a
    /// client that has counted the health differently.
    /// </summary>
    public void Defeat(long account)
    {
        if (!AllowedAccounts!.Contains(account))
            return;

        bool isDecidedNow = TryDecide(account);
        if (isDecidedNow)
            Room.Send(new CS_BROADCASTING(new CC_ARENAGIVEUP { m_lUnitID = account }).ToPacket());
    }

    /// <summary>Called once, when the duel is decided.</summary>
    protected virtual void OnDecided(long loser) { }

    /// <summary>Decides that a player has lost. Returns false if the duel was decided before.</summary>
    private bool TryDecide(long account)
    {
        if (loser != null)
            return false;

        loser = account;
        OnDecided(account);
        return true;
    }

    private void DefeatIfAbsent(long opponent)
    {
        bool isReady = Room.FindMember(opponent) is { IsReady: true };
        if (isReady)
            return;

        bool isDecidedNow = TryDecide(opponent);
        if (isDecidedNow)
            SendLeaveNotice(opponent);
    }

    /// <summary>Tells the client that the opponent has left. The client then ends the duel as won.</summary>
    private void SendLeaveNotice(long account) => Room.Send(new CS_LEAVE_ACK { lUserID = account });
}

/// <summary>A duel of the arena. The players have paid for it, and its result changes their standings.</summary>
[RulesFor(KQ_StageType.arena)]
internal sealed class ArenaRules : DuelRules
{
    /// <summary>Number of the duel, as in <see cref="ArenaEntry"/>.</summary>
    public int Serial { get; set; }

    public override bool HasPlaceFor(RoomJoinRequest joinRequest)
    {
        if (!base.HasPlaceFor(joinRequest))
            return false;

        var entry = ArenaEntry.Find(Service.Db, joinRequest.Account);
        return entry is { PaidWith: not null } && entry.Serial == Serial;
    }

    public override void OnJoined(RoomMember member) => ArenaEntry.MarkBegun(Service.Db, member.Account, Serial);

    protected override void OnDecided(long loser)
    {
        foreach (long account in AllowedAccounts!)
            ArenaEntry.Decide(Service, account, Serial, isWon: account != loser);
    }
}
