namespace Orvane.Game;

/// <summary>
/// Entry of a player list in a shared stage. Shows either a player who takes part, or one who can be invited.
/// </summary>
public partial class KQ_FieldPlayerListItemCtrl : KQ_Component
{
    // After a command to a mercenary, the buttons are disabled for this many seconds.
    private const float m_vColliderDisableTime = 0.3f;
    private const string LevelKey = "text_key_ui_format_level";

    /// <summary>Pictures of the classes, in the order of their ids from 1.</summary>
    public SceneObject?[]? m_vCharacterICONs;

    /// <summary>[0] background, [1] health bar.</summary>
    public Sprite?[]? m_vSprites;

    /// <summary>Labels of the entry. The index is a <see cref="LabelKind"/>.</summary>
    public Label?[]? m_vItemLables;

    /// <summary>Other parts of the entry. The index is an <see cref="ObjectKind"/>.</summary>
    public SceneObject?[]? m_vGameObjs;

    /// <summary>Colours of the background and of the health bar. The index is the team.</summary>
    public Colour[] m_vBoardColors = [],
        m_vHPGaugeColors = [];

    /// <summary>Colours of the share of the damage: [0] too little for a reward, [1] enough.</summary>
    public Colour[] m_vContributeColors = [];

    /// <summary>
    /// Buttons for a mercenary whom the player has hired. The index is a <see cref="MercenaryButton"/>.
    /// </summary>
    public SceneObject?[]? m_vMercenarySkillBtn;

    /// <summary>Touch areas of the mercenary buttons.</summary>
    public TouchArea?[]? m_vMercenarySkillCollider;

    // Values that each label shows now.
    private readonly (int, int)?[] m_vShown = new (int, int)?[(int)LabelKind.freefight_kill + 1];

    // The hero of a player who takes part.
    private KQ_CharacterCtrl? m_vCharCtrl;

    // The player who can be invited, and the accounts that the list has invited so far.
    private KQ_InviteListData? m_vInviteData;
    private HashSet<long>? m_vInvited;

    // True if a click on the entry selects the player as the target.
    private bool m_bTargetMode;

    public enum LabelKind
    {
        level,
        name,
        kill,
        death,
        revival,
        invite,
        contribute,
        freefight_grade,
        freefight_kill_title,
        freefight_kill,
    }

    public enum ObjectKind
    {
        icon_target,
        btn_kick,
        btn_invite,
        gauge,
    }

    public enum MercenaryButton
    {
        /// <summary>Parent of the other two buttons.</summary>
        btn_root,

        /// <summary>Shown while the mercenary uses skills. Stops them from doing so.</summary>
        auto_Skill,

        /// <summary>Shown while the mercenary uses only the basic attack. Lets them use skills.</summary>
        only_basic,
    }

    private enum SpriteKind
    {
        board,
        gauge_hp,
    }

    public KQ_CharacterCtrl? a_vCharCtrl => m_vCharCtrl.OrNull();

    /// <summary>Id of the entry's hero. Stays valid after the hero has left.</summary>
    public long UnitID { get; private set; }

    /// <summary>Account that has hired this hero as a mercenary, or 0.</summary>
    public long a_lMercenaryHostID { get; private set; }

    /// <summary>True if the player has hired this hero, and can give them commands.</summary>
    public bool a_bMercenarySkillBtn => m_vMercenarySkillBtn.At((int)MercenaryButton.btn_root).OrNull()?.Active == true;

    /// <summary>Fills the entry with a player who takes part in the stage.</summary>
    /// <param name="vChar">The player's hero.</param>
    /// <param name="lHostID">Account that has hired the hero as a mercenary, or 0.</param>
    /// <param name="bMercenarySkill">True if the mercenary uses skills.</param>
    /// <param name="bComeBackPlayer">
    /// True if the hero has served as a mercenary, and their own player now plays them again.
    /// </param>
    public void InitITEM(KQ_CharacterCtrl? vChar, long lHostID, bool bMercenarySkill, bool bComeBackPlayer)
    {
        if (!vChar.Exists())
            return;

        m_vCharCtrl = vChar;
        UnitID = vChar.m_lUnitID;
        a_lMercenaryHostID = lHostID;
        if (Stage.OrNull() is not { } vStage || !vStage.a_vMainChar.Exists())
            return;

        ShowTeamColours(vStage.Mode, vChar.m_btTEAM);
        InitCharacterICON((KQ_ClassType)(vChar.a_vCharacterDB?.a_vClassData?.a_iID ?? 0));
        ResetFormatKEY(GetLabel(LabelKind.name), "text_key_ui_format_val", vChar.m_strNickName);
        ResetInfo();
        SetTarget(vChar.a_bTarget);
        ResetMercenarySkill(lHostID, bMercenarySkill, bComeBackPlayer);
    }

    /// <summary>Fills the entry with a player who can be invited.</summary>
    /// <param name="vData">The player.</param>
    /// <param name="bShowsMercenaries">True if the entry says who is a mercenary.</param>
    /// <param name="vInvited">
    /// Accounts that the list has invited so far. The entry adds its own player to this set.
    /// </param>
    public void InitInviteITEM(KQ_InviteListData? vData, bool bShowsMercenaries = true, HashSet<long>? vInvited = null)
    {
        m_vInvited = vInvited;
        m_vInviteData = vData;
        if (vData == null)
            return;

        InitCharacterICON(vData.a_eClassType);
        ResetFormatKEY(GetLabel(LabelKind.name), "text_key_ui_format_val", vData.a_strName);
        Show(LabelKind.level, LevelKey, vData.a_iLevel);
        Show(LabelKind.invite, bShowsMercenaries ? vData.GetMercenaryText() : vData.GetRelationText(), 0);
        if (vInvited?.Contains(vData.a_lAccNo) == true)
            ShowInvited();

        GetGameObj(ObjectKind.gauge).OrNull()?.SetActive(false);
        GetGameObj(ObjectKind.btn_invite).OrNull()?.SetActive(true);
    }

    /// <summary>Updates the entry. Its mercenary buttons change only if the hero has been hired.</summary>
    public void OnUpdate(long lHostID, bool bMercenarySkill, bool bComeBackPlayer)
    {
        ResetInfo();
        if (lHostID != 0)
            ResetMercenarySkill(lHostID, bMercenarySkill, bComeBackPlayer);
    }

    public void SetTargetMode(bool bTargetMode) => m_bTargetMode = bTargetMode;

    public void OnItemClick()
    {
        if (m_bTargetMode)
            SetTarget(true);
    }

    /// <summary>Makes this player the hero's target, or no longer.</summary>
    /// <param name="bActive">True to do what a click does, false to remove only the mark of the target.</param>
    public void SetTarget(bool bActive)
    {
        if (GetGameObj(ObjectKind.icon_target).OrNull() is not { } vMark)
            return;

        if (bActive)
            ToggleTarget(vMark);
        else
            ShowAsTarget(vMark, isTarget: false);
    }

    private void ToggleTarget(SceneObject vMark)
    {
        var isTarget = !vMark.Active;
        ShowAsTarget(vMark, isTarget);
        if (Stage.OrNull() is not { } vStage)
            return;

        if (isTarget)
            BecomeTarget(vStage);
        else
            vStage.ResetTargetCharCtrl(vEntry: null);
    }

    private void ShowAsTarget(SceneObject vMark, bool isTarget)
    {
        vMark.SetActive(isTarget);
        m_vCharCtrl.OrNull()?.a_bTarget = vMark.Active;
    }

    /// <summary>Makes the player of this entry the hero's target, in place of an earlier one.</summary>
    private void BecomeTarget(KQ_PlayUI vStage)
    {
        if (vStage.a_vTargetCharCtrl != this)
            vStage.a_vTargetCharCtrl.OrNull()?.SetTarget(false);

        // Automatic play now follows the target, so it can't stay at a fixed place.
        vStage.a_vGamePanel.OrNull()?.CancelFixLocation();
        vStage.ResetTargetCharCtrl(this);
    }

    /// <summary>Shows the player's share of the damage to the boss.</summary>
    /// <param name="bEarned">True if the share is large enough for a reward.</param>
    public void SetContributeLabel(float fPercent, bool bEarned)
    {
        Show(LabelKind.contribute, "text_key_format_contribution", (int)fPercent);
        GetLabel(LabelKind.contribute).OrNull()?.Colour = m_vContributeColors.ElementAtOrDefault(bEarned ? 1 : 0);
    }

    /// <summary>Shows the player's kills and deaths, and in a plunder their share of the damage.</summary>
    internal void ShowScore(KQ_CharacterCtrl vChar)
    {
        Show(LabelKind.kill, "text_key_ui_format_kill", vChar.a_iKILL);
        Show(LabelKind.death, "text_key_ui_format_death", vChar.a_iDEATH);
        if ((KQ_UIBase.CurrentMode as PlunderMode)?.CoreDamagePercentOf(vChar) is { } iShare)
            SetContributeLabel(iShare, bEarned: false);
    }

    /// <summary>
    /// Shows the button for a mercenary if the player has hired this hero. After a lost connection, it stays hidden.
    /// </summary>
    public void ResetMercenarySkill(long lHostID, bool bMercenarySkill, bool bComeBackPlayer)
    {
        var isHiredByPlayer = lHostID != 0 && lHostID == Account.a_lSerialNO;
        SetMercenarySkillBtn(MercenaryButton.btn_root, isHiredByPlayer && !bComeBackPlayer);
        SetMercenarySkillBtn(MercenaryButton.auto_Skill, bMercenarySkill);
        SetMercenarySkillBtn(MercenaryButton.only_basic, !bMercenarySkill);
    }

    public void SetMercenarySkillBtn(MercenaryButton eButton, bool bActive) =>
        m_vMercenarySkillBtn.At((int)eButton).OrNull()?.SetActive(bActive);

    /// <summary>Lets the mercenary use skills.</summary>
    public void SetMercenarySkill() => CommandMercenary(bUseSkills: true);

    /// <summary>Lets the mercenary use only the basic attack.</summary>
    public void SetMercenaryBasic() => CommandMercenary(bUseSkills: false);

    /// <summary>Invites the player into the stage.</summary>
    public void OnButtonInvite()
    {
        if (m_vInviteData == null || CheckSession(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;

        vRoom.SendCS_FRIENDINVITE_REQ(m_vInviteData.a_lAccNo);
        m_vInvited?.Add(m_vInviteData.a_lAccNo);
        ShowInvited();
    }

    protected override void OnFrame()
    {
        base.OnFrame();

        // The stage sends no notice when the health of a player changes.
        ResetInfo();
    }

    private Label? GetLabel(LabelKind eKind) => m_vItemLables.At((int)eKind);

    private Sprite? GetSprite(SpriteKind eKind) => m_vSprites.At((int)eKind);

    private SceneObject? GetGameObj(ObjectKind eKind) => m_vGameObjs.At((int)eKind);

    private void InitCharacterICON(KQ_ClassType eClass) => m_vCharacterICONs.ShowOnly((int)eClass - 1);

    /// <summary>
    /// Prepares a label for new values and shows it. Returns false if the label already shows these values. PERF: This
    /// saves formatting its text in every frame.
    /// </summary>
    private bool RememberIfChanged(LabelKind eKind, int iValue, int iSecond = 0)
    {
        if (m_vShown[(int)eKind] == (iValue, iSecond))
            return false;

        m_vShown[(int)eKind] = (iValue, iSecond);
        GetLabel(eKind).OrNull()?.Owner.SetActive(true);
        return true;
    }

    private void Show(LabelKind eKind, string strKEY, int iValue)
    {
        if (RememberIfChanged(eKind, iValue))
            GetLabel(eKind).OrNull()?.SetNumbers(strKEY, iValue);
    }

    /// <summary>
    /// Says that the player has been invited. The button stays, because a player who has declined may still accept
    /// another invitation.
    /// </summary>
    private void ShowInvited() => Show(LabelKind.invite, "text_key_raid_invited", 1);

    /// <summary>Shows the hero's level, health and score.</summary>
    private void ResetInfo()
    {
        if (m_vCharCtrl.OrNull() is not { } vChar)
            return;

        Show(LabelKind.level, LevelKey, vChar.a_vUnitBaseDB?.a_iLevel ?? 0);

        // a_intTOfloat is the hero's health as a share of its maximum.
        GetSprite(SpriteKind.gauge_hp).OrNull()?.Fill = vChar.a_intTOfloat;
        KQ_UIBase.CurrentMode.ShowPlayerScore(this, vChar);
    }

    /// <summary>
    /// Colours the entry. In a free-for-all, everyone is an enemy. In a fight between teams, each team has its own
    /// colour. In all other modes, everyone is an ally.
    /// </summary>
    private void ShowTeamColours(StageMode vMode, int iTeam)
    {
        // The lists have one colour for each team. Their first two colours also stand for allies and enemies.
        const int iColourOfAllies = 0;
        const int iColourOfEnemies = 1;
        var iColour = vMode switch
        {
            { IsFreeForAll: true } => iColourOfEnemies,
            { IsPvp: true } => iTeam,
            _ => iColourOfAllies,
        };
        if (iColour < m_vBoardColors.Length && iColour < m_vHPGaugeColors.Length)
        {
            GetSprite(SpriteKind.board).OrNull()?.Colour = m_vBoardColors[iColour];
            GetSprite(SpriteKind.gauge_hp).OrNull()?.Colour = m_vHPGaugeColors[iColour];
        }
    }

    private void CommandMercenary(bool bUseSkills)
    {
        // The coroutine runs on the stage's screen. If the list were closed while it runs here, the buttons would stay
        // disabled.
        Stage.OrNull()?.Start(ColliderActive());
        Stage.OrNull()?.SendCC_MERCENARY_SKILL_STATE(UnitID, bUseSkills, true, (byte)KQ_NotifyType.Update, false);
    }

    /// <summary>
    /// Disables the mercenary buttons for a moment, so that a second press does not take the command back.
    /// </summary>
    private IEnumerator ColliderActive()
    {
        Array.ForEach(m_vMercenarySkillCollider ?? [], vArea => vArea.OrNull()?.Enabled = false);
        yield return Wait.Seconds(m_vColliderDisableTime);
        Array.ForEach(m_vMercenarySkillCollider ?? [], vArea => vArea.OrNull()?.Enabled = true);
    }
}
