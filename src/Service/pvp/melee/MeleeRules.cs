namespace Orvane.Service;

/// <summary>
/// A field on which all fight each other, or watch. It is closed while a free fight is announced or runs.
/// </summary>
[RulesFor(KQ_StageType.melee, IsOpenField = true)]
internal sealed class MeleeRules : RoomRules
{
    /// <summary>
    /// Clients leave by themselves when they hear that their room is over; those that have not by then are put out.
    /// </summary>
    public static readonly TimeSpan TimeToLeave = TimeSpan.FromSeconds(10);

    private readonly HashSet<long> fighting = [];

    // What each challenger was answered last.
    private readonly Dictionary<long, CC_MELEE_BATTLE_REQUEST_REPLY> answers = [];

    public override int MaxPlayers => KQ_Constant.m_iMeleeMaximum;

    public static bool IsOpen(LocalService service) => FieldHours.FreeFight(service) == KQ_FreeFightStatusType.normal;

    public static void PutOut(Room room) =>
        room.Members.ToList().ForEach(member => member.Connection.Close(atOnce: false, forGood: true));

    public override LoginResult Admit(RoomJoinRequest joinRequest) =>
        IsOpen(Service) ? base.Admit(joinRequest) : LoginResult.Unknown;

    public override byte TeamOf(RoomJoinRequest joinRequest) =>
        new[] { Rivals, Heroes }.MinBy(team => Room.CountPlayers(team));

    /// <summary>
    /// He may have been cut off as his challenge was answered. A game that has heard it already heeds no answer twice.
    /// </summary>
    public override void Ready(RoomMember member)
    {
        base.Ready(member);
        if (
            answers.Remove(member.Account, out var answer) && (!answer.m_bBattle || fighting.Contains(answer.m_lUnitID))
        )
        {
            member.Connection.Send(new CS_BROADCASTING(answer));
        }
    }

    public override void OnLeft(RoomMember member) => fighting.Remove(member.Account);

    public override bool TryPrepareRelay(RoomMember sender, CC_RECORD record)
    {
        if (record is CC_ENTER)
            fighting.Add(sender.Account);
        else if (record is CC_MELEE_WATCH { m_btMeleeBattleType: (byte)KQ_MeleeBattleType.Watch })
            fighting.Remove(sender.Account);
        return record is not CC_MELEE_WATCH role
            || (KQ_MeleeBattleType)role.m_btMeleeBattleType is KQ_MeleeBattleType.Watch or KQ_MeleeBattleType.Battle;
    }

    public override void OnPrivateRecord(long target, CC_RECORD record)
    {
        if (record is CC_MELEE_BATTLE_REQUEST challenge)
            answers.Remove(challenge.m_lUnitID);
        else if (record is CC_MELEE_BATTLE_REQUEST_REPLY answer)
            answers[target] = answer;
    }

    public override bool IsActionAllowed(RoomMember sender, CS_DEFEND_REQ request) =>
        request.m_btAction != KQ_DefendAction.Damage
        || !(
            Watches(request.m_btAttackTYPE, request.m_lAttackHost)
            || Watches(request.m_btTargetTYPE, request.m_lTargetID)
        );

    /// <summary>The two teams only decide where one starts.</summary>
    public override bool AreAllies(Fighter one, Fighter other) => false;

    [EventListener]
    internal static void MakeWay(PhaseBegan began)
    {
        if (began.Occurrence.Row.Name == FieldHours.FreeFightName)
        {
            began
                .Service.RoomServer.GetRooms<MeleeRules>()
                .ForEach(field => field.Room.After(TimeToLeave, () => PutOut(field.Room)));
        }
    }

    private bool Watches(byte unitType, long id) => unitType == (byte)KQ_UnitType.Char && !fighting.Contains(id);
}
