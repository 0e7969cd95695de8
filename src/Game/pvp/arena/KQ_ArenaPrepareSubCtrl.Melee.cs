namespace Orvane.Game;

public partial class KQ_ArenaPrepareSubCtrl
{
    private SceneObject? m_vMeleeSchedule;

    public void ResetMeleeButon(KQ_FreeFightStatusType eStatus) { }
}

public partial class KQ_ArenaRewardInfoCtrl
{
    public void InitMeleeInfo() { }

    public void MeleeInfo(KQ_ArenaLeagueType eLeague) { }
}
