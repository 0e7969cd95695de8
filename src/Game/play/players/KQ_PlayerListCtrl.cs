namespace Orvane.Game;

public enum KQ_TeamType
{
    Blue,
    Red,
    None,
}

/// <summary>
/// List of one team's players in a shared stage, without the local player. The player list of the mode passes on the
/// notices of that team.
/// </summary>
public class KQ_PlayerListCtrl : KQ_SimpleComp
{
    // Looks of the teams. The index is a KQ_TeamType.
    private static readonly Colour[] m_vBoardColor = [new(0.0039f, 0.2392f, 0.302f, 1), new(0.3529f, 0, 0, 1)];
    private static readonly Colour[] m_vSymbolColor = [new(0, 1, 0.8745f, 1), new(0.9059f, 0, 0.1686f, 1)];
    private static readonly Colour[] m_vTeamNameColor = [new(0, 1, 0.8745f, 1), new(1, 0.62f, 0.6f, 1)];
    private static readonly string[] m_vSymbolSpriteName = ["battle_team_mark_02", "battle_team_mark_01"];
    private static readonly string[] m_vTitleNameKey = ["text_key_team_blue", "text_key_team_red"];

    [Needed]
    public Grid? m_vListGrid;

    [Needed]
    public ScrollView? m_vListView;

    /// <summary>[0] background of the title, [1] emblem of the team.</summary>
    public Sprite?[]? m_vSprites;

    /// <summary>[0] title, [1] number of players.</summary>
    public Label?[]? m_vLabels;

    /// <summary>Shown while the list has no entries.</summary>
    public SceneObject? m_vEmpty;

    /// <summary>True if this is always the list of the player's own team, whatever team colour it has.</summary>
    public bool m_bAllies;

    // Share of the damage to the boss, by unit id. Also contains players who have left, because they may come back.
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

    /// <summary>Gives the list the title and the colours of its team.</summary>
    public void InitCtrl(KQ_TeamType eTeamType)
    {
        a_eTeamType = eTeamType;
        if (eTeamType is KQ_TeamType.Blue or KQ_TeamType.Red)
        {
            var iTeam = (int)eTeamType;
            SetTitleLabel(m_vTitleNameKey[iTeam]);
            GetSprite(SpriteKind.board).OrNull()?.Colour = m_vBoardColor[iTeam];
            GetSprite(SpriteKind.icon).OrNull()?.SpriteName = m_vSymbolSpriteName[iTeam];
            GetSprite(SpriteKind.icon).OrNull()?.Colour = m_vSymbolColor[iTeam];
            GetLabel(LabelKind.title).OrNull()?.Colour = m_vTeamNameColor[iTeam];
        }

        ResetCtrl();
    }

    /// <summary>Shows the number of players, and scrolls the list to its start.</summary>
    public void ResetCtrl()
    {
        ResetPlayerCount();
        ResetScrollView();
    }

    public void SetTitleLabel(string strKEY) => ResetFormatKEY(GetLabel(LabelKind.title), strKEY);

    /// <summary>Adds, updates or removes the entry of a player.</summary>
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

        var vOldEntry = FindEntry(vChar.m_lUnitID);
        if (eNotify == KQ_NotifyType.Update)
        {
            vOldEntry.OrNull()?.OnUpdate(lHostID, bMercenarySkill, bComeBackPlayer);
        }
        else if (eNotify is KQ_NotifyType.Join or KQ_NotifyType.Quit)
        {
            // A player who is back after a lost connection may still have their old entry.
            DestroyITEM(vOldEntry);
            if (eNotify == KQ_NotifyType.Join)
                CreateITEM(vChar, lHostID, bMercenarySkill, bComeBackPlayer);

            ResetCtrl();
        }
    }

    /// <summary>Shows a player's share of the damage to the boss.</summary>
    /// <param name="lUnitID">Unit id of the player's hero.</param>
    /// <param name="fPercent">The share in percent.</param>
    /// <param name="bEarned">True if the share is large enough for a reward, and is highlighted.</param>
    public void SetContributeLabel(long lUnitID, float fPercent, bool bEarned)
    {
        m_dicShares[lUnitID] = (fPercent, bEarned);
        FindEntry(lUnitID).OrNull()?.SetContributeLabel(fPercent, bEarned);
    }

    /// <summary>Shows the same share of the damage for all players, which is 0 when a new boss appears.</summary>
    public void SetContributeLabel(float fPercent, bool bEarned)
    {
        m_dicShares.Clear();
        a_vITEMs.ForEach(vEntry => vEntry.SetContributeLabel(fPercent, bEarned));
    }

    /// <summary>Sorts mercenaries whom the player has hired to the top, now and later.</summary>
    public void SortToMercenary()
    {
        m_vListGrid.OrNull()?.Compare = static (vFirst, vSecond) => IsHired(vSecond).CompareTo(IsHired(vFirst));
        m_vListGrid.OrNull()?.RepositionLater();

        static bool IsHired(SceneObject vRow) =>
            vRow.Get<KQ_FieldPlayerListItemCtrl>().OrNull()?.a_bMercenarySkillBtn == true;
    }

    public int GetMercenaryCount() => a_vITEMs.Count(vEntry => vEntry.a_lMercenaryHostID == Account.a_lSerialNO);

    /// <summary>
    /// Number of players in the team. The local player has no list entry, so they are added here: to their own team's
    /// list, or to the only list if the mode has no teams.
    /// </summary>
    public int GetParticipant()
    {
        var bIncludesPlayer = IsMyTeam() || KQ_UIBase.CurrentMode.IsFreeForAll;
        return bIncludesPlayer ? a_vITEMs.Count + 1 : a_vITEMs.Count;
    }

    /// <summary>True if this is the list of the player's own team.</summary>
    public bool IsMyTeam() => m_bAllies || Stage.OrNull()?.a_vMainChar.OrNull()?.m_btTEAM == (int)a_eTeamType;

    public void DestroyITEMs() => Array.ForEach([.. a_vITEMs], DestroyITEM);

    private Sprite? GetSprite(SpriteKind eKind) => m_vSprites.At((int)eKind);

    private Label? GetLabel(LabelKind eKind) => m_vLabels.At((int)eKind);

    // PERF: This runs twice for every hit.
    private KQ_FieldPlayerListItemCtrl? FindEntry(long lUnitID)
    {
        foreach (var vEntry in a_vITEMs)
        {
            if (vEntry.UnitID == lUnitID)
                return vEntry;
        }

        return null;
    }

    /// <summary>Adds an entry for a player. Enemies can be selected as targets there.</summary>
    private void CreateITEM(KQ_CharacterCtrl vChar, long lHostID, bool bMercenarySkill, bool bComeBackPlayer)
    {
        if (Stage.OrNull() is not { } vStage)
            return;

        var vEntry = vStage.AddItem<KQ_FieldPlayerListItemCtrl>(
            KQ_Constant.m_strFieldPlayerListItem,
            m_vListGrid!.Owner
        );
        if (!vEntry.Exists())
            return;

        vEntry.InitITEM(vChar, lHostID, bMercenarySkill, bComeBackPlayer);
        a_vITEMs.Add(vEntry);
        vEntry.SetTargetMode(!IsMyTeam() || vStage.Mode.IsFreeForAll);

        // Some modes show how much of the damage to the boss each ally has done.
        var bShowsShares = IsMyTeam() && vStage.Mode.TeamShareOfBossHealth > 0;
        if (bShowsShares)
        {
            // isEarned is true if the share is large enough for a reward.
            var (fPercent, isEarned) = m_dicShares.GetValueOrDefault(vChar.m_lUnitID);
            vEntry.SetContributeLabel(fPercent, isEarned);
        }
    }

    /// <summary>Removes an entry. If its player was selected as the hero's target, the selection ends.</summary>
    private void DestroyITEM(KQ_FieldPlayerListItemCtrl? vEntry)
    {
        if (!vEntry.Exists())
            return;

        if (Stage.OrNull() is { } vStage && vStage.a_vTargetCharCtrl == vEntry)
            vStage.ResetTargetCharCtrl(vEntry: null);

        a_vITEMs.Remove(vEntry);
        vEntry.Owner.SetActive(false);
        vEntry.Owner.Destroy();
    }

    /// <summary>Shows the number of players, or that the list is empty.</summary>
    private void ResetPlayerCount()
    {
        m_vEmpty.OrNull()?.SetActive(a_vITEMs.Count == 0);

        // GetParticipant also counts the local player, who has no entry.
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
