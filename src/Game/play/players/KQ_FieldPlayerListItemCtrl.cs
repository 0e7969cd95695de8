namespace Orvane.Game;

/// <summary>
/// One player in a list of a shared stage: somebody who takes part, or somebody who could be invited.
/// </summary>
public partial class KQ_FieldPlayerListItemCtrl : KQ_Component
{
    private const float m_vColliderDisableTime = 0.3f;
    private const string LevelKey = "text_key_ui_format_level";

    /// <summary>By class, from the first.</summary>
    public SceneObject?[]? m_vCharacterICONs;

    /// <summary>The board, and the bar of the life.</summary>
    public Sprite?[]? m_vSprites;

    /// <summary>By <see cref="LabelKind"/>.</summary>
    public Label?[]? m_vItemLables;

    /// <summary>By <see cref="ObjectKind"/>.</summary>
    public SceneObject?[]? m_vGameObjs;

    /// <summary>By team.</summary>
    public Colour[] m_vBoardColors = [],
        m_vHPGaugeColors = [];

    /// <summary>Of a share that is too small for a reward, and of one that earns it.</summary>
    public Colour[] m_vContributeColors = [];

    /// <summary>By <see cref="MercenaryButton"/>.</summary>
    public SceneObject?[]? m_vMercenarySkillBtn;

    public TouchArea?[]? m_vMercenarySkillCollider;

    private readonly (int, int)?[] m_vShown = new (int, int)?[(int)LabelKind.freefight_kill + 1];
    private KQ_CharacterCtrl? m_vCharCtrl;
    private KQ_InviteListData? m_vInviteData;
    private HashSet<long>? m_vInvited;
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
        btn_root,
        auto_Skill,
        only_basic,
    }

    private enum SpriteKind
    {
        board,
        gauge_hp,
    }

    public KQ_CharacterCtrl? a_vCharCtrl => m_vCharCtrl.OrNull();

    /// <summary>Of its character, even once that is gone.</summary>
    public long UnitID { get; private set; }

    /// <summary>Who has hired its character; 0 for nobody.</summary>
    public long a_lMercenaryHostID { get; private set; }

    public bool a_bMercenarySkillBtn => m_vMercenarySkillBtn.At((int)MercenaryButton.btn_root).OrNull()?.Active == true;

    public void InitITEM(KQ_CharacterCtrl? vChar, long lHostID, bool bMercenarySkill, bool bComeBackPlayer)
    {
        if (!vChar.Exists())
            return;

        (m_vCharCtrl, UnitID, a_lMercenaryHostID) = (vChar, vChar.m_lUnitID, lHostID);
        if (Stage.OrNull() is not { } vStage || !vStage.a_vMainChar.Exists())
            return;

        var iColour =
            vStage.Mode.IsFreeForAll ? 1
            : vStage.Mode.IsPvp ? vChar.m_btTEAM
            : 0;
        if (iColour < m_vBoardColors.Length && iColour < m_vHPGaugeColors.Length)
        {
            GetSprite(SpriteKind.board).OrNull()?.Colour = m_vBoardColors[iColour];
            GetSprite(SpriteKind.gauge_hp).OrNull()?.Colour = m_vHPGaugeColors[iColour];
        }

        InitCharacterICON((KQ_ClassType)(vChar.a_vCharacterDB?.a_vClassData?.a_iID ?? 0));
        ResetFormatKEY(GetLabel(LabelKind.name), "text_key_ui_format_val", vChar.m_strNickName);
        ResetInfo();
        SetTarget(vChar.a_bTarget);
        ResetMercenarySkill(lHostID, bMercenarySkill, bComeBackPlayer);
    }

    /// <param name="bHires">Mercenaries can be called too, and the entry says who is one.</param>
    /// <param name="vInvited">The list's own: whom it has invited so far.</param>
    public void InitInviteITEM(KQ_InviteListData? vData, bool bHires = true, HashSet<long>? vInvited = null)
    {
        m_vInvited = vInvited;
        if ((m_vInviteData = vData) == null)
            return;

        InitCharacterICON(vData!.a_eClassType);
        ResetFormatKEY(GetLabel(LabelKind.name), "text_key_ui_format_val", vData.a_strName);
        Show(LabelKind.level, LevelKey, vData.a_iLevel);
        Show(LabelKind.invite, bHires ? vData.GetMercenaryText() : vData.GetRelationText(), 0);
        if (vInvited?.Contains(vData.a_lAccNo) == true)
            ShowInvited();
        GetGameObj(ObjectKind.gauge).OrNull()?.SetActive(false);
        GetGameObj(ObjectKind.btn_invite).OrNull()?.SetActive(true);
    }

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

    /// <summary>Choosing the target again lets it go.</summary>
    public void SetTarget(bool bActive)
    {
        if (GetGameObj(ObjectKind.icon_target).OrNull() is not { } vMark)
            return;

        var (vStage, bAgain) = (Stage.OrNull(), bActive && vMark.Active);
        vMark.SetActive(bActive && !bAgain);
        m_vCharCtrl.OrNull()?.a_bTarget = vMark.Active;
        if (bAgain)
        {
            vStage?.ResetTargetCharCtrl(null);
        }
        else if (bActive && vStage.Exists())
        {
            if (vStage.a_vTargetCharCtrl != this)
                vStage.a_vTargetCharCtrl.OrNull()?.SetTarget(false);

            vStage.a_vGamePanel.OrNull()?.CancelFixLocation();
            vStage.ResetTargetCharCtrl(this);
        }
    }

    public void SetContributeLabel(float fPercent, bool bEarned)
    {
        Show(LabelKind.contribute, "text_key_format_contribution", (int)fPercent);
        GetLabel(LabelKind.contribute).OrNull()?.Colour = m_vContributeColors.ElementAtOrDefault(bEarned ? 1 : 0);
    }

    internal void ShowScore(KQ_CharacterCtrl vChar)
    {
        Show(LabelKind.kill, "text_key_ui_format_kill", vChar.a_iKILL);
        Show(LabelKind.death, "text_key_ui_format_death", vChar.a_iDEATH);
        if ((KQ_UIBase.CurrentMode as PlunderMode)?.ShareOf(vChar) is { } iShare)
            SetContributeLabel(iShare, false);
    }

    public void ResetMercenarySkill(long lHostID, bool bMercenarySkill, bool bComeBackPlayer)
    {
        var bHired = lHostID != 0 && lHostID == Account.a_lSerialNO;
        SetMercenarySkillBtn(MercenaryButton.btn_root, bHired && !bComeBackPlayer);
        SetMercenarySkillBtn(MercenaryButton.auto_Skill, bMercenarySkill);
        SetMercenarySkillBtn(MercenaryButton.only_basic, !bMercenarySkill);
    }

    public void SetMercenarySkillBtn(MercenaryButton eButton, bool bActive) =>
        m_vMercenarySkillBtn.At((int)eButton).OrNull()?.SetActive(bActive);

    public void SetMercenarySkill() => Order(bUseSkills: true);

    public void SetMercenaryBasic() => Order(bUseSkills: false);

    /// <summary>The button rests afterwards, to show that the invitation has gone out.</summary>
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

        // An idle player causes no notices.
        ResetInfo();
    }

    private Label? GetLabel(LabelKind eKind) => m_vItemLables.At((int)eKind);

    private Sprite? GetSprite(SpriteKind eKind) => m_vSprites.At((int)eKind);

    private SceneObject? GetGameObj(ObjectKind eKind) => m_vGameObjs.At((int)eKind);

    private void InitCharacterICON(KQ_ClassType eClass) => m_vCharacterICONs.ShowOnly((int)eClass - 1);

    /// <summary>Shows the label, and answers whether it has yet to be written with those values.</summary>
    private bool IsStale(LabelKind eKind, int iValue, int iSecond = 0)
    {
        if (m_vShown[(int)eKind] == (iValue, iSecond))
            return false;

        m_vShown[(int)eKind] = (iValue, iSecond);
        GetLabel(eKind).OrNull()?.Owner.SetActive(true);
        return true;
    }

    private void Show(LabelKind eKind, string strKEY, int iValue)
    {
        if (IsStale(eKind, iValue))
            GetLabel(eKind).OrNull()?.SetNumbers(strKEY, iValue);
    }

    /// <summary>The button stays, for whoever has declined may think better of it.</summary>
    private void ShowInvited() => Show(LabelKind.invite, "text_key_raid_invited", 1);

    private void ResetInfo()
    {
        if (m_vCharCtrl.OrNull() is not { } vChar)
            return;

        Show(LabelKind.level, LevelKey, vChar.a_vUnitBaseDB?.a_iLevel ?? 0);
        GetSprite(SpriteKind.gauge_hp).OrNull()?.Fill = vChar.a_intTOfloat;
        KQ_UIBase.CurrentMode.ShowPlayerScore(this, vChar);
    }

    private void Order(bool bUseSkills)
    {
        // On the screen, since a list that is folded away meanwhile would leave its buttons dead.
        Stage.OrNull()?.Start(ColliderActive());
        Stage.OrNull()?.SendCC_MERCENARY_SKILL_STATE(UnitID, bUseSkills, true, (byte)KQ_NotifyType.Update, false);
    }

    private IEnumerator ColliderActive()
    {
        Array.ForEach(m_vMercenarySkillCollider ?? [], vArea => vArea.OrNull()?.Enabled = false);
        yield return Wait.Seconds(m_vColliderDisableTime);
        Array.ForEach(m_vMercenarySkillCollider ?? [], vArea => vArea.OrNull()?.Enabled = true);
    }
}
