namespace Orvane.Game;

public enum KQ_TeamType
{
    Blue,
    Red,
    None,
}

/// <summary>
/// The other players of one team in a shared stage. The mode's panel owns it, and hands it the notices of that team.
/// </summary>
public class KQ_PlayerListCtrl : KQ_SimpleComp
{
    private static readonly Colour[] m_vBoardColor = [new(0.0039f, 0.2392f, 0.302f, 1), new(0.3529f, 0, 0, 1)];
    private static readonly Colour[] m_vSymbolColor = [new(0, 1, 0.8745f, 1), new(0.9059f, 0, 0.1686f, 1)];
    private static readonly Colour[] m_vTeamNameColor = [new(0, 1, 0.8745f, 1), new(1, 0.62f, 0.6f, 1)];
    private static readonly string[] m_vSymbolSpriteName = ["battle_team_mark_02", "battle_team_mark_01"];
    private static readonly string[] m_vTitleNameKey = ["text_key_team_blue", "text_key_team_red"];

    [Needed]
    public Grid? m_vListGrid;

    [Needed]
    public ScrollView? m_vListView;

    /// <summary>The board behind the title, and the team's mark.</summary>
    public Sprite?[]? m_vSprites;

    /// <summary>The title, and the head count.</summary>
    public Label?[]? m_vLabels;

    /// <summary>Shown while there are no entries.</summary>
    public SceneObject? m_vEmpty;

    /// <summary>Without entries all of it goes, and leaves the fight in sight.</summary>
    public bool m_bOnlyWithEntries;

    /// <summary>It lists the player's own side, whatever colour it is given.</summary>
    public bool m_bAllies;

    // By id, also of those who are away.
    private readonly Dictionary<long, (float Percent, bool Earned)> m_dicShares = [];

    private enum SpriteKind
    {
        board,
        icon,
    }

    private enum LabelKind
    {
        title,
        count,
    }

    public KQ_TeamType a_eTeamType { get; private set; } = KQ_TeamType.None;

    public List<KQ_FieldPlayerListItemCtrl> a_vITEMs { get; } = [];

    public void InitCtrl(KQ_TeamType eTeamType)
    {
        a_eTeamType = eTeamType;
        if (eTeamType is KQ_TeamType.Blue or KQ_TeamType.Red && (int)eTeamType is var iTeam)
        {
            SetTitleLabel(m_vTitleNameKey[iTeam]);
            GetSprite(SpriteKind.board).OrNull()?.Colour = m_vBoardColor[iTeam];
            GetSprite(SpriteKind.icon).OrNull()?.SpriteName = m_vSymbolSpriteName[iTeam];
            GetSprite(SpriteKind.icon).OrNull()?.Colour = m_vSymbolColor[iTeam];
            GetLabel(LabelKind.title).OrNull()?.Colour = m_vTeamNameColor[iTeam];
        }

        ResetCtrl();
    }

    public void ResetCtrl()
    {
        ResetPlayerCount();
        ResetScrollView();
    }

    public void SetTitleLabel(string strKEY) => ResetFormatKEY(GetLabel(LabelKind.title), strKEY);

    public void Notify(
        KQ_NotifyType eNotify,
        KQ_CharacterCtrl? vChar,
        long lHostID,
        bool bMercenarySkill,
        bool bComeBackPlayer
    )
    {
        if (!vChar.Exists())
            return;

        if (eNotify == KQ_NotifyType.Update)
        {
            EntryOf(vChar.m_lUnitID).OrNull()?.OnUpdate(lHostID, bMercenarySkill, bComeBackPlayer);
        }
        else if (eNotify is KQ_NotifyType.Join or KQ_NotifyType.Quit)
        {
            DestroyITEM(EntryOf(vChar.m_lUnitID));
            if (eNotify == KQ_NotifyType.Join)
                CreateITEM(vChar, lHostID, bMercenarySkill, bComeBackPlayer);

            ResetCtrl();
        }
    }

    /// <param name="bEarned">The share is large enough for a reward, and stands out.</param>
    public void SetContributeLabel(long lUnitID, float fPercent, bool bEarned)
    {
        m_dicShares[lUnitID] = (fPercent, bEarned);
        EntryOf(lUnitID).OrNull()?.SetContributeLabel(fPercent, bEarned);
    }

    public void SetContributeLabel(float fPercent, bool bEarned)
    {
        m_dicShares.Clear();
        a_vITEMs.ForEach(vEntry => vEntry.SetContributeLabel(fPercent, bEarned));
    }

    /// <summary>From now on those whom the player has hired come first.</summary>
    public void SortToMercenary()
    {
        m_vListGrid.OrNull()?.Compare = static (vOne, vOther) => IsHired(vOther).CompareTo(IsHired(vOne));
        m_vListGrid.OrNull()?.RepositionLater();

        static bool IsHired(SceneObject vRow) =>
            vRow.Get<KQ_FieldPlayerListItemCtrl>().OrNull()?.a_bMercenarySkillBtn == true;
    }

    public int GetMercenaryCount() => a_vITEMs.Count(vEntry => vEntry.a_lMercenaryHostID == Account.a_lSerialNO);

    /// <summary>The player has no entry, but counts with his team, and where there are none with all.</summary>
    public int GetParticipant() => a_vITEMs.Count + (IsMyTeam() || KQ_UIBase.CurrentMode.IsFreeForAll ? 1 : 0);

    public bool IsMyTeam() => m_bAllies || Stage.OrNull()?.a_vMainChar.OrNull()?.m_btTEAM == (int)a_eTeamType;

    public void DestroyITEMs() => Array.ForEach([.. a_vITEMs], DestroyITEM);

    private Sprite? GetSprite(SpriteKind eKind) => m_vSprites.At((int)eKind);

    private Label? GetLabel(LabelKind eKind) => m_vLabels.At((int)eKind);

    // PERF: every hit comes here twice.
    private KQ_FieldPlayerListItemCtrl? EntryOf(long lUnitID)
    {
        foreach (var vEntry in a_vITEMs)
        {
            if (vEntry.UnitID == lUnitID)
                return vEntry;
        }

        return null;
    }

    private void CreateITEM(KQ_CharacterCtrl vChar, long lHostID, bool bMercenarySkill, bool bComeBackPlayer)
    {
        if (
            Stage.OrNull() is not { } vStage
            || vStage
                .AddItem<KQ_FieldPlayerListItemCtrl>(KQ_Constant.m_strFieldPlayerListItem, m_vListGrid!.Owner)
                .OrNull()
                is not { } vEntry
        )
        {
            return;
        }

        vEntry.InitITEM(vChar, lHostID, bMercenarySkill, bComeBackPlayer);
        a_vITEMs.Add(vEntry);
        vEntry.SetTargetMode(!IsMyTeam() || vStage.Mode.IsFreeForAll);
        if (IsMyTeam() && vStage.Mode.TeamShareOfBossHealth > 0)
        {
            var (fPercent, bEarned) = m_dicShares.GetValueOrDefault(vChar.m_lUnitID);
            vEntry.SetContributeLabel(fPercent, bEarned);
        }
    }

    private void DestroyITEM(KQ_FieldPlayerListItemCtrl? vEntry)
    {
        if (!vEntry.Exists())
            return;

        if (Stage.OrNull() is { } vStage && vStage.a_vTargetCharCtrl == vEntry)
            vStage.ResetTargetCharCtrl(null);

        a_vITEMs.Remove(vEntry);
        vEntry.Owner.SetActive(false);
        vEntry.Owner.Destroy();
    }

    private void ResetPlayerCount()
    {
        m_vEmpty.OrNull()?.SetActive(a_vITEMs.Count == 0);
        if (m_bOnlyWithEntries)
            Owner.SetActive(a_vITEMs.Count > 0);

        ResetFormatKEY(
            GetLabel(LabelKind.count),
            "text_key_ui_format_participants",
            GetParticipant(),
            KQ_UIBase.CurrentMode.MaxPlayersPerTeam
        );
    }

    private void ResetScrollView()
    {
        m_vListGrid.OrNull()?.RepositionNow();
        m_vListView.OrNull()?.ResetToStart();
    }
}
