namespace Orvane.Game;

/// <summary>
/// Popup that tells what the soul of the selected set would give, and summons it. The soul is a buff on experience and
/// gold.
/// </summary>
public class KQ_AncientSoulBuffInfoCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vName = null!,
        m_vCount = null!,
        m_vExplain = null!,
        m_vTimes = null!;

    /// <summary>
    /// Shows the bonus of an ancient set's soul, which is a buff, and how many minutes it lasts and has to rest.
    /// </summary>
    public void ResetCTRL()
    {
        var vHero = Account.GetCharacterDB();
        var vSet = vHero?.a_vAncientForce;
        if (vHero == null || vSet == null)
            return;

        ResetName(vSet);
        ResetExplain(vHero);

        const int SecondsPerMinute = 60;
        var vBuff = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, (int)KQ_BuffID.AncientSoul);
        if (vBuff == null)
            return;

        ResetFormatKEY(
            m_vTimes,
            "text_key_ancient_soul_times",
            vBuff.a_iDuration / SecondsPerMinute,
            vBuff.a_fCoolTime / SecondsPerMinute
        );
    }

    /// <summary>Called by the button that summons the soul.</summary>
    public void OnAncientSoulBuff() => CurrentScreen?.StartWithInputLocked(AncientSoulBuff());

    /// <summary>Starts the buff, and closes the popup.</summary>
    public virtual IEnumerator AncientSoulBuff()
    {
        yield return Account.DoAPI_SAVE_BUFFS((int)KQ_BuffID.AncientSoul, onFinish: null);
        if (KQ_AncientForceUI.IsSoulBuffTime())
            KQ_AncientForceUI.Current?.OnBuffEffect();

        CurrentScreen?.DestroyUI(Owner);
    }

    private void ResetName(KQ_AncientForce vSet) =>
        ResetFormatKEY(
            m_vName,
            "text_key_ui_current_ancient_soui",
            new LocalizedText(KQ_ItemGroupData.GetItemGroupData(vSet.a_iSetGroupID)?.a_strNameSetKey ?? "")
        );

    /// <summary>Shows the bonus in percent, and that it grows with the progress.</summary>
    private void ResetExplain(KQ_CharacterDB vHero)
    {
        float fBonus = MathF.Round(vHero.GetAncientSoulBuffRatio(), 2);
        ResetFormatKEY(m_vCount, "text_key_ui_format_val_rate", fBonus);
        ResetFormatKEY(
            m_vExplain,
            "text_key_ancient_soul_info_explain",
            vHero.GetAncientApplyingProgress(iExtraItems: 0, lExtraTribute: 0),
            fBonus
        );
    }
}
