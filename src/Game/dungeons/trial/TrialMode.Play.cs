namespace Orvane.Game;

// What happens during the fight.
internal sealed partial class TrialMode
{
    public override bool MarksTeams => false;

    public override CC_RECORD CreateDamageRecord(List<long> vIDs, List<int> vDamage) =>
        new CC_SUBJUGATE_INFO { m_lstUserID = vIDs, m_iDamage = vDamage };

    public override void OnFightOver() => Play.FinishTrial();

    /// <summary>If the trials have closed in the meantime, the player sees the usual end of a trial.</summary>
    public override void OnRoomLost()
    {
        if (Phase == KQ_BattleStatusType.normal)
            OnFightOver();
        else
            base.OnRoomLost();
    }

    public override KQ_MissionConditionType BossCondition => KQ_MissionConditionType.subjugate_complete;

    public override void OnDrops()
    {
        base.OnDrops();
        KQ_ResMGR.a_inst.a_bSubjugateMercenaryReward = Play.a_vMainChar.OrNull()?.a_bMercenaryReward == true;
    }
}
