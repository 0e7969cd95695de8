namespace Orvane.Game;

/// <summary>The titles that a character can wear, dropped down from the registration menu.</summary>
public class KQ_MercenaryTitleCtrl : KQ_SimpleComp
{
    private DropDownList Choices => Owner.Get<DropDownList>()!;

    public void InitCTRL(string[] strKEYs, Widget vListRoot, string? strWornKEY)
    {
        Choices.Place(vListRoot.ScreenBounds, strKEYs.Length);
        Choices.m_vList.Show(strKEYs.Length, (KQ_StatusButtonCtrl vEntry, int iIndex) =>
        {
            (vEntry.a_iIndex, vEntry.a_vParent) = (iIndex, Owner);
            vEntry.ResetLabel(strKEYs[iIndex]);
            vEntry.Owner.Get<Button>().OrNull()?.Chosen = strKEYs[iIndex] == strWornKEY;
        });
    }

    public void CloseUI()
    {
        CurrentScreen?.a_vMercenaryRegisterMenuCTRL.OrNull()?.ResetMercenaryTitleCtrl();
        Choices.Close();
    }
}

public partial class KQ_StatusButtonCtrl
{
    public void OnMercenaryTitleSet()
    {
        CurrentScreen?.a_vMercenaryRegisterMenuCTRL.OrNull()?.SetMercenaryTitle(a_iIndex, m_vstrKEY);
        CurrentScreen?.DestroyUI(a_vParent);
    }
}

/// <summary>What each rank and band of the week earns. Both kinds pay alike, so the rows are those of one.</summary>
public class KQ_MercenaryRankingRewardCtrl : KQ_SimpleComp
{
    private const int LargePile = 4;

    /// <summary>By row.</summary>
    public Label?[]? m_vRewardValues;

    /// <summary>By row.</summary>
    public KQ_IconCtrl?[]? m_vRewardIcons;

    /// <summary>By band.</summary>
    public Label?[]? m_vRewardScopes;

    /// <summary>By rank.</summary>
    public LocalizedLabel?[]? m_vMercenaryTitles,
        m_vCommandTitles;

    public void InitCTRL()
    {
        ResetReward();
        ResetTitles();
    }

    public void ResetReward()
    {
        var vRows = KQ_WeekMercenaryGradeData.a_dicWeekMercenaryGradeData.GetValueOrDefault(
            KQ_MercenaryKindType.Selection
        ) ?? [];
        var (iBand, iBandStart) = (0, 0);
        foreach (var (i, vRow) in vRows.Index())
        {
            string? strExplain = null;
            m_vRewardIcons
                .At(i)
                .OrNull()
                ?.SetResourceImage(
                    vRow.a_eRewardType,
                    0,
                    i == 0 ? LargePile : KQ_IconCtrl.m_iPlainPicture,
                    ref strExplain
                );
            ResetWealth(m_vRewardValues.At(i), vRow.a_iRewardVaiue);
            if (!vRow.a_bRanking)
                ResetFormatKEY(m_vRewardScopes.At(iBand++), "text_key_ui_scope", iBandStart, vRow.a_iRewardGrade);
            iBandStart = vRow.a_bRanking ? 0 : vRow.a_iRewardGrade;
        }
    }

    public void ResetTitles()
    {
        Name(KQ_MercenaryKindType.Selection, m_vMercenaryTitles);
        Name(KQ_MercenaryKindType.Command, m_vCommandTitles);

        void Name(KQ_MercenaryKindType eKind, LocalizedLabel?[]? vLabels)
        {
            foreach (var (i, vLabel) in (vLabels ?? []).Index())
            {
                ResetLocalizeKEY(
                    vLabel,
                    KQ_WeekMercenaryGradeData.GetMercenaryGradeData(eKind, i + 1)?.a_strRankTitleKEY
                );
            }
        }
    }
}

/// <summary>Leads to the run log, or ends the registration.</summary>
public class KQ_MercenaryExitMenuCtrl : KQ_SimpleComp
{
    public void OnShowLOG()
    {
        OnExit();
        CurrentScreen?.OpenMercenaryResult();
    }

    public void OnStop() => CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_MERCENARY_REQ(KQ_MercenaryType.None);

    public void OnExit() => CurrentScreen?.OnCloseMercenaryExitMenu();
}
