namespace Orvane.Game;

/// <summary>
/// Popup with the ranking of a free fight. After the round, it also leads to the reward and to the town.
/// </summary>
public class KQ_FreeFightResultCtrl : KQ_SimpleComp, ILiveView
{
    [Needed]
    public KQ_FreeFightResuitItemCtrl m_vMyFreeFightResuitItemCtrl = null!;

    [Needed]
    public Grid m_vPlayListGrid = null!;

    [Needed]
    public Label m_vLeagueLabel = null!;

    /// <summary>Parts that are hidden when the round is over.</summary>
    public SceneObject?[]? m_vResultHideMenu;

    /// <summary>Shown when the round is over.</summary>
    public SceneObject? m_vFinishMenu;

    [Needed]
    public LocalizedLabel m_vTitle = null!;

    /// <summary>Whether the round is over.</summary>
    private bool m_bFinal;

    private bool m_bLeaving;

    /// <summary>
    /// Claims the reward for the player's grade, if there is one. The callback runs even if this fails.
    /// </summary>
    public static IEnumerator OnFreefightExit(Callback? onFinish)
    {
        var vChar = Stage.OrNull()?.a_vMainChar.OrNull();
        var vGrade = vChar?.GetMeleeGrade();
        if (vChar != null && vGrade != null)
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

    /// <summary>Shows the ranking, with the player's own row at the top.</summary>
    /// <param name="vChars">All players, the best first.</param>
    /// <param name="bFinish">Whether the round is over.</param>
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
        ShowRows(vChars, bFinish);
    }

    /// <summary>
    /// Fills a row for each player. Adds rows if there are too few, and hides those that are left over.
    /// </summary>
    private void ShowRows(List<KQ_CharacterCtrl> vChars, bool bFinish)
    {
        // This list grows with each row that is added below.
        var vRowObjects = m_vPlayListGrid.Owner.Children;
        for (int i = vRowObjects.Count; i < vChars.Count; i++)
            Stage!.AddItem<KQ_FreeFightResuitItemCtrl>(KQ_Constant.m_strFreeFightResuitUI, m_vPlayListGrid.Owner);

        foreach (var (i, vRowObject) in vRowObjects.Index())
        {
            bool bIsUsed = i < vChars.Count;
            vRowObject.SetActive(bIsUsed);
            var vRow = vRowObject.Get<KQ_FreeFightResuitItemCtrl>().OrNull();
            if (!bIsUsed || vRow == null)
                continue;

            vRow.ResetCTRL(vChars[i], bFinish);
            vRow.SetPlace(i + 1);
        }
    }

    /// <summary>Adds the shown points and kills to the hash, so that the ranking is redrawn when they change.</summary>
    public void AddShownValues(ref StateHash hash)
    {
        // The final ranking is never redrawn, so it also keeps players who leave the room.
        var vStage = Stage.OrNull();
        if (m_bFinal || vStage == null)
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
        var vStage = Stage.OrNull();
        if (!m_bFinal && vStage != null)
            ResetCTRL(vStage.a_vMainChar, vStage.Standings, bFinish: false);
    }

    /// <summary>Changes the popup to its form for the final ranking.</summary>
    public void ResultHideMenu()
    {
        Array.ForEach(m_vResultHideMenu ?? [], vOBJ => vOBJ.OrNull()?.SetActive(false));
        m_vFinishMenu.OrNull()?.SetActive(true);
        ResetLocalizeKEY(m_vTitle, "text_key_melee_result");
    }

    /// <summary>Shows which leagues take part in this free fight.</summary>
    public void SetLeague(KQ_CharacterCtrl vChar)
    {
        var vHero = vChar.a_vCharacterDB;
        bool bAreLeaguesKnown = vHero?.a_eMeleeLeagueMax < KQ_ArenaLeagueType.Count;
        if (vHero == null || !bAreLeaguesKnown)
            return;

        KQ_MeleeLeague.Show(
            m_vLeagueLabel,
            "text_key_ui_melee_current_section",
            vHero.a_eMeleeLeagueMin,
            vHero.a_eMeleeLeagueMax
        );
    }

    /// <summary>
    /// Claims the reward and returns to the town. During the round, asks first whether the player wants to give up.
    /// </summary>
    public void OnExit()
    {
        var vStage = Stage.OrNull();
        if (vStage == null || m_bLeaving)
            return;

        // Without a connection, the player can't go on fighting, so there is nothing to ask.
        bool bIsRunning = KQ_AccountCtrl.a_eFreeFightStatus == KQ_FreeFightStatusType.start && !vStage.Mode.IsOver;
        bool bCanGoOn = bIsRunning && KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady();
        if (bCanGoOn)
        {
            // ExitSTAGE asks whether to give up. This question takes the place of the ranking.
            vStage.ExitSTAGE();
            OnClose();
            return;
        }

        m_bLeaving = true;
        vStage.Start(OnFreefightExit(new Callback(vStage, nameof(vStage.GoToTown))));
    }

    public void OnClose() => Stage.OrNull()?.CloseRanking();

    public void PopupDeviceSetup() =>
        Stage
            .OrNull()
            ?.OptionSettingOpen(KQ_UseOption.GameSetting, [KQ_UseOption.GeneralSettinge, KQ_UseOption.LanguageSetting]);
}
