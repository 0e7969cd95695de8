namespace Orvane.Game;

// The icon beside a hero's health with the last buff that the hero has got in a free fight.
public partial class KQ_DynamicGaugeCtrl
{
    public Sprite? m_vFreeFightBuffICON;

    /// <summary>Server time at which the buff ends.</summary>
    private double m_dFreeFightBuffEnd;

    /// <summary>Shows a new buff in a free fight. Does nothing in other modes.</summary>
    /// <param name="iDuration">Duration in seconds.</param>
    public void ResetFreeFightBuffICON(int iBuffID, int iDuration)
    {
        bool bIsFreeFight = StageMode.Get(a_eStageTyep) is FreeFightMode;
        var vBuff = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID);
        if (!bIsFreeFight || vBuff == null || !m_vFreeFightBuffICON.Exists())
            return;

        m_vFreeFightBuffICON.Owner.SetActive(true);
        m_dFreeFightBuffEnd = Account.a_dServerSeconds + iDuration;

        // All buffs of free fights have a picture. For any other buff, the last picture stays.
        m_vFreeFightBuffICON.SpriteName = PictureOf(vBuff) ?? m_vFreeFightBuffICON.SpriteName;
    }

    private static string? PictureOf(KQ_BuffData vBuff) =>
        vBuff.a_eImageType switch
        {
            IMAGE_TYPE.melee_buff_AP => "buff_arena06",
            IMAGE_TYPE.melee_buff_DP => "buff_arena05",
            IMAGE_TYPE.melee_hp_recovery => "buff_arena03",
            IMAGE_TYPE.melee_grade_point => "buff_arena08",
            IMAGE_TYPE.melee_cool_time_dec => "buff_arena02",
            IMAGE_TYPE.melee_damage_Reflect => "buff_arena01",
            IMAGE_TYPE.melee_king => "buff_arena07",
            _ => null,
        };

    /// <summary>Hides the icon when the buff has ended.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        var vIcon = m_vFreeFightBuffICON.OrNull();
        bool bHasEnded = m_dFreeFightBuffEnd <= Account.a_dServerSeconds;
        if (vIcon != null && vIcon.Owner.Active && bHasEnded)
            vIcon.Owner.SetActive(false);
    }
}
