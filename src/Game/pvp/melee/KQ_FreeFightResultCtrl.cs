namespace Orvane.Game;

/// <summary>The standings of a free fight, and in its final form the way to the reward.</summary>
public class KQ_FreeFightResultCtrl : KQ_SimpleComp, ILiveView
{
    [Needed]
    public KQ_FreeFightResuitItemCtrl m_vMyFreeFightResuitItemCtrl = null!;

    [Needed]
    public Grid m_vPlayListGrid = null!;

    [Needed]
    public Label m_vLeagueLabel = null!;

    /// <summary>Hidden on the final board.</summary>
    public SceneObject?[]? m_vResultHideMenu;

    /// <summary>Shown on the final board only.</summary>
    public SceneObject? m_vFinishMenu;

    [Needed]
    public LocalizedLabel m_vTitle = null!;

    private bool m_bFinal,
        m_bLeaving;

    /// <summary>
    /// Claims the reward of the own grade, if there is one, and runs the completion however that ends.
    /// </summary>
    public static IEnumerator OnFreefightExit(Callback? onFinish)
    {
        if (Stage.OrNull()?.a_vMainChar.OrNull() is { } vChar && vChar.GetMeleeGrade() is { } vGrade)
        {
            yield return Account.DoAPI_MELEE_REWARD(
                vGrade.a_iID,
                vGrade.a_eLeagueType,
                vGrade.a_eGradeType,
                vChar.a_iFreeFightPoint
            );
        }

        onFinish?.Run();
    }

    public void ResetCTRL(KQ_CharacterCtrl? vMainChar, List<KQ_CharacterCtrl> vChars, bool bFinish)
    {
        if (!vMainChar.Exists())
            return;

        m_bFinal = bFinish;
        if (bFinish)
            ResultHideMenu();

        SetLeague(vMainChar);
        m_vMyFreeFightResuitItemCtrl.ResetCTRL(vMainChar, bFinish);
        m_vMyFreeFightResuitItemCtrl.SetPlace(vChars.IndexOf(vMainChar) + 1);
        var vRows = m_vPlayListGrid.Owner.Children;
        for (var iIndex = vRows.Count; iIndex < vChars.Count; iIndex++)
            Stage!.AddItem<KQ_FreeFightResuitItemCtrl>(KQ_Constant.m_strFreeFightResuitUI, m_vPlayListGrid.Owner);
        foreach (var (iIndex, vOBJ) in vRows.Index())
        {
            vOBJ.SetActive(iIndex < vChars.Count);
            if (iIndex < vChars.Count && vOBJ.Get<KQ_FreeFightResuitItemCtrl>().OrNull() is { } vRow)
            {
                vRow.ResetCTRL(vChars[iIndex], bFinish);
                vRow.SetPlace(iIndex + 1);
            }
        }
    }

    /// <summary>The final board keeps those who leave.</summary>
    public void AddShownValues(ref StateHash hash)
    {
        if (m_bFinal || Stage.OrNull() is not { } vStage)
            return;

        foreach (var (lUnitID, vChar) in vStage.a_vDicCHARs)
        {
            hash.Add(lUnitID);
            hash.Add(vChar.a_iFreeFightPoint);
            hash.Add(vChar.a_iKILL);
            hash.Add(vChar.a_iContinuityKILL);
        }
    }

    public void Redraw()
    {
        if (!m_bFinal && Stage.OrNull() is { } vStage)
            ResetCTRL(vStage.a_vMainChar, vStage.Standings, false);
    }

    public void ResultHideMenu()
    {
        Array.ForEach(m_vResultHideMenu ?? [], vOBJ => vOBJ.OrNull()?.SetActive(false));
        m_vFinishMenu.OrNull()?.SetActive(true);
        ResetLocalizeKEY(m_vTitle, "text_key_melee_result");
    }

    public void SetLeague(KQ_CharacterCtrl vChar)
    {
        if (vChar.a_vCharacterDB is { a_eMeleeLeagueMax: < KQ_ArenaLeagueType.Count } vDB)
        {
            KQ_MeleeLeague.Show(
                m_vLeagueLabel,
                "text_key_ui_melee_current_section",
                vDB.a_eMeleeLeagueMin,
                vDB.a_eMeleeLeagueMax
            );
        }
    }

    public void OnExit()
    {
        if (Stage.OrNull() is not { } vStage || m_bLeaving)
            return;

        if (
            KQ_AccountCtrl.a_eFreeFightStatus == KQ_FreeFightStatusType.start
            && !vStage.Mode.IsOver
            && KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady()
        )
        {
            vStage.ExitSTAGE();
            OnClose();
            return;
        }

        m_bLeaving = true;
        vStage.Start(OnFreefightExit(new Callback(vStage, nameof(vStage.GoToTown))));
    }

    public void OnClose() => Stage.OrNull()?.CloseFreeFightResult();

    public void PopupDeviceSetup() =>
        Stage
            .OrNull()
            ?.OptionSettingOpen(KQ_UseOption.GameSetting, [KQ_UseOption.GeneralSettinge, KQ_UseOption.LanguageSetting]);
}
