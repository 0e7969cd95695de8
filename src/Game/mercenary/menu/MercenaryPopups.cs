namespace Orvane.Game;

/// <summary>Drop-down list of the titles that a hero can choose in the registration menu.</summary>
public class KQ_MercenaryTitleCtrl : KQ_SimpleComp
{
    private DropDownList Choices => Owner.Get<DropDownList>()!;

    /// <summary>Shows the titles below a widget.</summary>
    /// <param name="strKEYs">Text keys of the titles.</param>
    /// <param name="strCurrentKEY">Text key of the title that the hero has now. It is highlighted.</param>
    public void InitCTRL(string[] strKEYs, Widget vListRoot, string? strCurrentKEY)
    {
        Choices.PlaceBelow(vListRoot.ScreenBounds, strKEYs.Length);
        Choices.m_vList.Show(strKEYs.Length, (KQ_StatusButtonCtrl vEntry, int iIndex) =>
        {
            vEntry.a_iIndex = iIndex;
            vEntry.a_vParent = Owner;
            vEntry.ResetLabel(strKEYs[iIndex]);
            vEntry.Owner.Get<Button>().OrNull()?.Chosen = strKEYs[iIndex] == strCurrentKEY;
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
    /// <summary>Gives the hero the title of this entry, and closes the list.</summary>
    public void OnMercenaryTitleSet()
    {
        CurrentScreen?.a_vMercenaryRegisterMenuCTRL.OrNull()?.SetMercenaryTitle(a_iIndex, m_vstrKEY);
        CurrentScreen?.DestroyUI(a_vParent);
    }
}

/// <summary>
/// Popup that lists the weekly rewards and titles by rank. Being hired and hiring others bring the same rewards, so the
/// rewards are listed once.
/// </summary>
public class KQ_MercenaryRankingRewardCtrl : KQ_SimpleComp
{
    /// <summary>Variant of a resource picture that shows a large amount.</summary>
    private const int LargePile = 4;

    /// <summary>Amounts, by table row.</summary>
    public Label?[]? m_vRewardValues;

    /// <summary>Pictures of the resources, by table row.</summary>
    public KQ_IconCtrl?[]? m_vRewardIcons;

    /// <summary>Texts such as "10 to 20 %", for the rows that reward a part of the ranking.</summary>
    public Label?[]? m_vRewardScopes;

    /// <summary>Titles of ranks 1 to 3.</summary>
    public LocalizedLabel?[]? m_vMercenaryTitles,
        m_vCommandTitles;

    public void InitCTRL()
    {
        ResetReward();
        ResetTitles();
    }

    /// <summary>Shows what each rank and each part of the ranking earns.</summary>
    public void ResetReward()
    {
        var vAllRows = KQ_WeekMercenaryGradeData.a_dicWeekMercenaryGradeData;
        var vRows = vAllRows.GetValueOrDefault(KQ_MercenaryKindType.Selection) ?? [];
        foreach (var (iRow, vRow) in vRows.Index())
        {
            // The best player gets the largest reward, and the picture shows that.
            int iPileSize = iRow == 0 ? LargePile : KQ_IconCtrl.m_iPlainPicture;
            m_vRewardIcons.At(iRow).OrNull()?.ShowResource(vRow.a_eRewardType, iShopID: 0, iPileSize);
            ResetWealth(m_vRewardValues.At(iRow), vRow.a_iRewardVaiue);
        }

        // The first rows are for single ranks, which the layout names. The others are for parts of the ranking.
        var vParts = vRows.Where(vRow => !vRow.IsForSingleRank);
        ShowPercentages([.. vParts.Select(vRow => vRow.EndPercent)]);
    }

    /// <summary>Shows which part of the ranking each reward is for, such as "0 to 10 %" and "10 to 30 %".</summary>
    private void ShowPercentages(int[] iEndPercents)
    {
        int iStartPercent = 0;
        foreach (var (iPart, iEndPercent) in iEndPercents.Index())
        {
            ResetFormatKEY(m_vRewardScopes.At(iPart), "text_key_ui_scope", iStartPercent, iEndPercent);
            iStartPercent = iEndPercent;
        }
    }

    public void ResetTitles()
    {
        ShowTitles(KQ_MercenaryKindType.Selection, m_vMercenaryTitles);
        ShowTitles(KQ_MercenaryKindType.Command, m_vCommandTitles);
    }

    private void ShowTitles(KQ_MercenaryKindType eKind, LocalizedLabel?[]? vLabels)
    {
        foreach (var (i, vLabel) in (vLabels ?? []).Index())
        {
            var vRow = KQ_WeekMercenaryGradeData.GetMercenaryGradeData(eKind, iRanking: i + 1);
            ResetLocalizeKEY(vLabel, vRow?.a_strRankTitleKEY);
        }
    }
}

/// <summary>Popup in which the player opens the run log, or ends the hero's registration as a mercenary.</summary>
public class KQ_MercenaryExitMenuCtrl : KQ_SimpleComp
{
    public void OnShowLOG()
    {
        OnExit();
        CurrentScreen?.OpenMercenaryResult();
    }

    /// <summary>Asks the room to end the hero's registration as a mercenary.</summary>
    public void OnStop() => CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_MERCENARY_REQ(KQ_MercenaryType.None);

    public void OnExit() => CurrentScreen?.OnCloseMercenaryExitMenu();
}
