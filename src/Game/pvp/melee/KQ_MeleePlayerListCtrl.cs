namespace Orvane.Game;

/// <summary>List of the other players in the melee. Those who watch are above those who fight.</summary>
public class KQ_MeleePlayerListCtrl : KQ_SimpleComp
{
    [Needed]
    public Grid m_vGrid = null!;

    [Needed]
    public Label m_vPlayerCountText = null!;

    /// <summary>Shown while the list is empty.</summary>
    public SceneObject? m_vEmpty;

    private readonly Dictionary<long, KQ_MeleePlayerCtrl> m_dicMeleePlayer = [];

    /// <summary>Sorts the rows by role.</summary>
    public static int Compare(SceneObject vOne, SceneObject vOther) => RoleOf(vOther).CompareTo(RoleOf(vOne));

    public bool CheckList(long lUnitID) => m_dicMeleePlayer.ContainsKey(lUnitID);

    /// <summary>Adds a player to the list, or updates their role.</summary>
    public void SetPlayerData(CC_MELEE_WATCH vMSG)
    {
        if (CheckList(vMSG.m_lUnitID))
            ChangeBattleType(vMSG.m_lUnitID, (KQ_MeleeBattleType)vMSG.m_btMeleeBattleType);
        else
            AddPlayer(vMSG);
    }

    public void AddPlayer(CC_MELEE_WATCH vMSG)
    {
        var vRow = CurrentScreen?.AddItem<KQ_MeleePlayerCtrl>(KQ_Constant.m_strMeleePlayerlist, m_vGrid.Owner).OrNull();
        if (vRow == null)
            return;

        vRow.ResetCTRL(vMSG);
        m_dicMeleePlayer[vMSG.m_lUnitID] = vRow;
        ResetPosition();
    }

    public void ChangeBattleType(long lUnitID, KQ_MeleeBattleType eType)
    {
        if (m_dicMeleePlayer.TryGetValue(lUnitID, out var vRow) && vRow.a_eCurrentBattleType != eType)
        {
            vRow.ChangeType(eType);
            ResetPosition();
        }
    }

    /// <summary>
    /// Removes a player. Returns the name if they were watching, otherwise an empty text: that a fighter has left is
    /// reported when their hero is removed.
    /// </summary>
    public string RemoveList(long lUnitID)
    {
        if (!m_dicMeleePlayer.Remove(lUnitID, out var vRow))
            return "";

        vRow.Owner.SetActive(false);
        vRow.Owner.Destroy();
        ResetPosition();
        return vRow.a_eCurrentBattleType == KQ_MeleeBattleType.Watch ? vRow.a_strName : "";
    }

    /// <summary>
    /// Clears the list after a lost connection. The players who are still in the room introduce themselves again.
    /// </summary>
    public void Clear() => Array.ForEach([.. m_dicMeleePlayer.Keys], lUnitID => RemoveList(lUnitID));

    /// <summary>Sorts the rows and shows the number of players.</summary>
    public void ResetPosition()
    {
        m_vGrid.Compare = Compare;
        m_vGrid.RepositionLater();
        m_vEmpty.OrNull()?.SetActive(m_dicMeleePlayer.Count == 0);
        ResetFormatKEY(m_vPlayerCountText, "text_key_ui_player_attend_count", m_dicMeleePlayer.Count + 1);
    }

    private static KQ_MeleeBattleType RoleOf(SceneObject vRow) =>
        vRow.Get<KQ_MeleePlayerCtrl>().OrNull()?.a_eCurrentBattleType ?? default;
}

/// <summary>Row of a player in the melee. A player who is watching can be challenged.</summary>
public class KQ_MeleePlayerCtrl : KQ_SimpleComp
{
    /// <summary>Background, whose colour depends on the role.</summary>
    [Needed]
    public Sprite m_vBoard = null!;

    /// <summary>Pictures, by class.</summary>
    public SceneObject?[]? m_vIcons;

    /// <summary>[0] name, [1] rating.</summary>
    public Label?[]? m_vLabels;

    /// <summary>Colours of the background, by <see cref="KQ_MeleeBattleType"/>.</summary>
    public Colour[] m_vBoardColro = [];

    /// <summary>
    /// Names of the roles, by <see cref="KQ_MeleeBattleType"/>. That of a watching player contains the button to
    /// challenge them.
    /// </summary>
    public SceneObject?[]? m_vRoles;

    private long m_lUnitID;

    public KQ_MeleeBattleType a_eCurrentBattleType { get; private set; }

    public string a_strName { get; private set; } = "";

    public void ResetCTRL(CC_MELEE_WATCH vMSG)
    {
        m_lUnitID = vMSG.m_lUnitID;
        a_strName = vMSG.m_strName;
        m_vIcons.ShowOnly(vMSG.m_btClass);
        m_vLabels.At(0).OrNull()?.Text = vMSG.m_strName;
        m_vLabels.At(1).OrNull()?.Text = vMSG.m_strBattlelevel;
        ShowRole((KQ_MeleeBattleType)vMSG.m_btMeleeBattleType);
    }

    /// <summary>Shows a player's new role, and reports it in the chat.</summary>
    public void ChangeType(KQ_MeleeBattleType eType)
    {
        ShowRole(eType);
        KQ_ChatCtrl.MeleeBattleNotice((int)eType - 1, a_strName);
    }

    /// <summary>
    /// Asks whether to challenge the player of this row. The question closes when they begin to fight or leave.
    /// </summary>
    public void BattleRequest()
    {
        if (a_eCurrentBattleType == KQ_MeleeBattleType.Battle)
            return;

        var vQuestion = Stage
            .OrNull()
            ?.MessageBox(
                KQ_MBType.TwoButton,
                Localization.Format("text_key_ui_melee_battle_msg", ColourTags.Escape(a_strName)),
                [m_strOkKEY, "text_key_ui_cancel"],
                [
                    [new Callback(this, nameof(OnBattleRequest))],
                ],
                bTimer: true
            );
        StaysOpenWhile.Set(vQuestion, () => this.Exists() && a_eCurrentBattleType != KQ_MeleeBattleType.Battle);
    }

    public void OnBattleRequest() => Stage.OrNull()?.SendCC_MELEE_BATTLE_REQUEST(m_lUnitID);

    private void ShowRole(KQ_MeleeBattleType eType)
    {
        a_eCurrentBattleType = eType;
        m_vBoard.Colour = m_vBoardColro.ElementAtOrDefault((int)eType);
        m_vRoles.ShowOnly((int)eType);
    }
}
