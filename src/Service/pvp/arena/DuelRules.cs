namespace Orvane.Service;

/// <summary>Two guests fight until one falls, gives up, leaves or fails to come. The first of these decides.</summary>
[RulesFor(KQ_StageType.realtimeduel)]
internal class DuelRules : RoomRules
{
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(30);

    private long? loser;

    public override int MaxFuryMultiplier => 3;

    public override bool HasPlaceFor(RoomJoinRequest joinRequest) =>
        AllowedAccounts?.Contains(joinRequest.Account) == true;

    public override LoginResult Admit(RoomJoinRequest joinRequest) =>
        joinRequest.IsReconnect || joinRequest.Account == loser ? LoginResult.Over : base.Admit(joinRequest);

    public override byte TeamOf(RoomJoinRequest joinRequest) => (byte)AllowedAccounts!.IndexOf(joinRequest.Account);

    public override void Ready(RoomMember member)
    {
        base.Ready(member);
        long other = AllowedAccounts![1 - member.Team];
        if (loser == other)
        {
            SendAway(other);
        }
        else
        {
            Room.After(LongestWait, () =>
            {
                if (Room.Find(other) is not { IsReady: true } && Decide(other))
                    SendAway(other);
            });
        }
    }

    public override void OnLeft(RoomMember member) => Decide(member.Account);

    public override bool TryPrepareRelay(RoomMember sender, CC_RECORD record) =>
        record is not CC_ARENAGIVEUP || Decide(sender.Account);

    /// <summary>No potion and no revival, and no hit after the last one.</summary>
    public override bool IsActionAllowed(RoomMember sender, CS_DEFEND_REQ request) =>
        request.m_btAction == KQ_DefendAction.SetHP
            ? sender.Fighter.MaxHealth == 0
            : request.m_btAction == KQ_DefendAction.Damage && loser == null;

    public override void OnKilled(Fighter victim, Fighter? killer) => Defeat(victim.Id);

    /// <summary>
    /// Both are told as of a surrender, so that the fight ends even for a client that has counted another life.
    /// </summary>
    public void Defeat(long account)
    {
        if (AllowedAccounts!.Contains(account) && Decide(account))
            Room.Send(new CS_BROADCASTING(new CC_ARENAGIVEUP { m_lUnitID = account }).ToPacket());
    }

    protected virtual void Decided(long beaten) { }

    private bool Decide(long beaten)
    {
        if (loser != null)
            return false;
        loser = beaten;
        Decided(beaten);
        return true;
    }

    private void SendAway(long account) => Room.Send(new CS_LEAVE_ACK { lUserID = account });
}

/// <summary>A duel that has been paid for, and whose outcome counts.</summary>
[RulesFor(KQ_StageType.arena)]
internal sealed class ArenaRules : DuelRules
{
    public int Serial { get; set; }

    public override bool HasPlaceFor(RoomJoinRequest joinRequest) =>
        base.HasPlaceFor(joinRequest)
        && ArenaEntry.Of(Service.Db, joinRequest.Account) is { Paid: not null } entry
        && entry.Serial == Serial;

    public override void OnJoined(RoomMember member) => ArenaEntry.MarkBegun(Service.Db, member.Account, Serial);

    protected override void Decided(long beaten) =>
        AllowedAccounts!.ForEach(account => ArenaEntry.Decide(Service, account, Serial, won: account != beaten));
}
