namespace Orvane.Game;

/// <summary>
/// Entry of a player in the free fight's list of buffs. Shows the buffs that the player has picked up.
/// </summary>
public class KQ_BuffPlayerCtrl : KQ_SimpleComp
{
    /// <summary>Name of the player.</summary>
    public Label? m_vNameText;

    /// <summary>Description of the first buff.</summary>
    public LocalizedLabel? m_vOptionText;

    /// <summary>Parent of the buff icons.</summary>
    [Needed]
    public Grid m_vIconGrid = null!;

    /// <summary>Effect that is shown if the first buff is rare.</summary>
    public SceneObject? m_vSpecialEffect;

    private readonly Dictionary<int, KQ_FreeFightBuffIconCtrl> m_dicBuffIconCtrl = [];
    private long m_lUnitID;

    public int a_iBuffIconCount => m_dicBuffIconCtrl.Count;

    /// <summary>
    /// Shows the first buff of a player. Returns false if the player is not in the stage, or if the buff has no icon.
    /// </summary>
    public bool ResetCTRL(long lUnitID, int iBuffID, float fDuration)
    {
        m_lUnitID = lUnitID;
        if (Stage.OrNull()?.FindCHAR(lUnitID).OrNull() is not { } vPlayer)
            return false;

        m_vNameText.OrNull()?.Text = vPlayer.a_strNickName;
        if (!SetBuffIcon(iBuffID, fDuration))
            return false;

        var vBuff = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID);
        var isRare = vBuff?.a_eBuffType is KQ_BuffData.Type.MeleeSpecial or KQ_BuffData.Type.MeleeKing;
        ResetLocalizeKEY(m_vOptionText, vBuff?.a_strMsgKey);
        m_vSpecialEffect.OrNull()?.SetActive(isRare);
        return true;
    }

    /// <summary>Adds the icon of a buff, or restarts its timer. Returns false if the buff has no icon.</summary>
    public bool SetBuffIcon(int iBuffID, float fDuration)
    {
        var vIcon = m_dicBuffIconCtrl.GetValueOrDefault(iBuffID).OrNull() ?? CreateIcon();
        var hasPicture = vIcon.Exists() && vIcon.ResetCTRL(m_lUnitID, iBuffID, fDuration, bOnBuff: true);
        if (hasPicture)
        {
            m_dicBuffIconCtrl[iBuffID] = vIcon!;
            return true;
        }

        m_dicBuffIconCtrl.Remove(iBuffID);
        vIcon.OrNull()?.Owner.Destroy();
        return false;
    }

    private KQ_FreeFightBuffIconCtrl? CreateIcon() =>
        Stage.OrNull()?.AddItem<KQ_FreeFightBuffIconCtrl>(KQ_Constant.m_strFreeFightBuffIcon, m_vIconGrid.Owner);

    /// <summary>Removes the icon of a buff. After the last one, the whole entry is removed.</summary>
    public void RemoveICON(int iBuffID)
    {
        if (m_dicBuffIconCtrl.Remove(iBuffID, out var vIcon))
            vIcon.OrNull()?.Owner.Destroy();

        if (m_dicBuffIconCtrl.Count == 0)
            Stage.OrNull()?.a_vGamePanel.OrNull()?.RemoveMeleeBuffPlayer(m_lUnitID);
    }
}
