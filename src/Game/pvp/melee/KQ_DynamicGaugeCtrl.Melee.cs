namespace Orvane.Game;

// The buff that a free fighter has picked up last.
public partial class KQ_DynamicGaugeCtrl
{
    public Sprite? m_vFreeFightBuffICON;

    private double m_dFreeFightBuffEnd;

    public void ResetFreeFightBuffICON(int iBuffID, int iDuration)
    {
        if (
            StageMode.Get(a_eStageTyep) is not FreeFightMode
            || !m_vFreeFightBuffICON.Exists()
            || KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID) is not { } vBuff
        )
        {
            return;
        }

        m_vFreeFightBuffICON.Owner.SetActive(true);
        m_dFreeFightBuffEnd = Account.a_dServerSeconds + iDuration;
        m_vFreeFightBuffICON.SpriteName = vBuff.a_eImageType switch
        {
            IMAGE_TYPE.melee_buff_AP => "buff_arena06",
            IMAGE_TYPE.melee_buff_DP => "buff_arena05",
            IMAGE_TYPE.melee_hp_recovery => "buff_arena03",
            IMAGE_TYPE.melee_grade_point => "buff_arena08",
            IMAGE_TYPE.melee_cool_time_dec => "buff_arena02",
            IMAGE_TYPE.melee_damage_Reflect => "buff_arena01",
            IMAGE_TYPE.melee_king => "buff_arena07",
            _ => m_vFreeFightBuffICON.SpriteName,
        };
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (
            m_vFreeFightBuffICON.OrNull() is { Owner.Active: true } vIcon
            && m_dFreeFightBuffEnd <= Account.a_dServerSeconds
        )
        {
            vIcon.Owner.SetActive(false);
        }
    }
}
