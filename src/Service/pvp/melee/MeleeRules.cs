namespace Orvane.Service;

/// <summary>A field on which all fight each other, or watch. It is closed while a free fight is announced or runs.</summary>
[RulesFor(KQ_StageType.melee, IsOpenField = true)]
internal sealed class MeleeRules : RoomRules
{
    /// <summary>Clients leave by themselves when they hear that their room is over; those that have not by then are put out.</summary>
    public static readonly TimeSpan TimeToLeave = TimeSpan.FromSeconds(10);

    private readonly HashSet<long> fighting = [];

    // What each challenger was answered last.
    private readonly Dictionary<long, CC_MELEE_BATTLE_REQUEST_REPLY> answers = [];

    public override int Places => KQ_Constant.m_iMeleeMaximum;

    public static bool IsOpen(LocalService service) => FieldHours.FreeFight(service) == KQ_FreeFightStatusType.normal;

    public static void PutOut(Group room) => room.Members.ToList().ForEach(member => member.Connection.Close(atOnce: false, forGood: true));

    public override LoginResult Admit(Arrival arrival) => IsOpen(Service) ? base.Admit(arrival) : LoginResult.Unknown;

    public override byte TeamOf(Arrival arrival) => new[] { Rivals, Heroes }.MinBy(team => Room.Turnout(team));

    /// <summary>He may have been cut off as his challenge was answered. A game that has heard it already heeds no answer twice.</summary>
    public override void Ready(Member member)
    {
        base.Ready(member);
        if (answers.Remove(member.Account, out var answer) && (!answer.m_bBattle || fighting.Contains(answer.m_lUnitID)))
            member.Connection.Send(new CS_BROADCASTING(answer));
    }

    public override void Left(Member member) => fighting.Remove(member.Account);

    public override bool Relays(Member sender, CC_RECORD record)
    {
        if (record is CC_ENTER)
            fighting.Add(sender.Account);
        else if (record is CC_MELEE_WATCH { m_btMeleeBattleType: (byte)KQ_MeleeBattleType.Watch })
            fighting.Remove(sender.Account);
        return record is not CC_MELEE_WATCH role
            || (KQ_MeleeBattleType)role.m_btMeleeBattleType is KQ_MeleeBattleType.Watch or KQ_MeleeBattleType.Battle;
    }

    public override void Told(long target, CC_RECORD record)
    {
        if (record is CC_MELEE_BATTLE_REQUEST challenge)
            answers.Remove(challenge.m_lUnitID);
        else if (record is CC_MELEE_BATTLE_REQUEST_REPLY answer)
            answers[target] = answer;
    }

    public override bool Allows(Member sender, CS_DEFEND_REQ request) => request.m_btAction != KQ_DefendAction.Damage
        || !(Watches(request.m_btAttackTYPE, request.m_lAttackHost) || Watches(request.m_btTargetTYPE, request.m_lTargetID));

    /// <summary>The two teams only decide where one starts.</summary>
    public override bool AreAllies(Fighter one, Fighter other) => false;

    [On]
    internal static void MakeWay(PhaseBegan began)
    {
        if (began.Occurrence.Row.Name == FieldHours.FreeFightName)
            began.Service.Rooms.Of<MeleeRules>().ForEach(field => field.Room.After(TimeToLeave, () => PutOut(field.Room)));
    }

    private bool Watches(byte unitType, long id) => unitType == (byte)KQ_UnitType.Char && !fighting.Contains(id);
}
