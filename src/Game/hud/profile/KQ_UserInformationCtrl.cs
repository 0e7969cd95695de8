using static Orvane.Game.KQ_SkillGroup;

namespace Orvane.Game;

/// <summary>Another player's profile: his figure between his gear, and his values held against one's own.</summary>
public partial class KQ_UserInformationCtrl : KQ_SimpleComp
{
    public const string kLayerName = "DefaultEX";

    [AssetName(typeof(SceneObject))] public const string Template = "Prefabs/UI/Profile/ui_user_information";

    private const float CopyRange = 12;

    [Needed] public KQ_UserStatInfoCtrl m_vUserStatInfoCtrl = null!;
    [Needed] public KQ_UserItemEquipStateCtrl m_vUserItemEquipStateCtrl = null!;
    [Needed] public KQ_UserItemInfoCtrl m_vUserItemInfoCtrl = null!;
    [Needed] public KQ_UserShortInfoCtrl m_vUserShortInfoCtrl = null!;

    /// <summary>Where the copy stands, whatever its class.</summary>
    [Needed] public FigureView m_vFigure = null!;

    /// <summary>Holds the guild's name and symbol.</summary>
    [Needed] public SceneObject m_vSymbolMGR = null!;

    /// <summary>The symbol's mark and its frame.</summary>
    [Needed] public Sprite[] m_vSymbol = [];

    [Needed] public Label m_vGuildName = null!;
    [Needed] public SceneObject m_vChemiTitle = null!;

    /// <summary>One for each element, in a table that closes the gaps.</summary>
    [Needed] public SceneObject[] m_vChemiIcon = [];

    [Needed] public Label[] m_vChemiValue = [];

    private long m_lBackUpID;
    private KQ_ClassType m_eClassType;
    private KQ_GearItem?[]? m_vEquipITEMs;
    private KQ_CharacterDB? m_vUserCharacterDB;
    private KQ_CharacterCtrl? m_vUserCharacterCtrl;
    private Callback? m_vCloseDelegate;

    /// <summary>The viewed player's id in the room; 0 when he is not there.</summary>
    public long a_lBackUpID => m_lBackUpID;

    public KQ_CharacterCtrl? a_vUserCharacterCtrl => m_vUserCharacterCtrl.OrNone();

    /// <summary>The screen makes record and unit for this view, and <see cref="End"/> does away with them.</summary>
    public void Begin(
        KQ_GearItem?[]? vGEARs, KQ_ClassType eClass, KQ_CharacterDB? vRecord, KQ_CharacterCtrl? vUnit, long lBackUpID, Callback? onClose)
    {
        (m_vCloseDelegate, m_eClassType, m_vEquipITEMs) = (onClose, eClass, vGEARs);
        (m_vUserCharacterDB, m_vUserCharacterCtrl, m_lBackUpID) = (vRecord, vUnit, lBackUpID);
        if (vRecord == null || !vUnit.Exists())
        {
            CheckClose();
            return;
        }

        Owner.SetActive(true);
        InitCharacter();
        m_vUserStatInfoCtrl.ResetStatInfoCtrl(vRecord, vUnit.m_strNickName);
        m_vUserItemEquipStateCtrl.ResetEquipStateCtrl(vUnit);
        m_vUserShortInfoCtrl.ResetShortInfoCtrl(vRecord, vUnit);
        ResetSymbol(vUnit.m_strGuildName, vUnit.m_iGuildSymbolID);
        UpdateChemiIcon();
        KQ_JoystickCtrl.a_bEnableKeyINPUT = false;
    }

    public void End()
    {
        KQ_JoystickCtrl.a_bEnableKeyINPUT = true;
        ClearSLOTs();
        m_vUserStatInfoCtrl.Close();
        m_vUserItemEquipStateCtrl.Close();
        m_vUserShortInfoCtrl.Close();
        m_vUserItemInfoCtrl.Close();
        (m_vUserCharacterDB, m_vUserCharacterCtrl) = (null, null);
        Owner.SetActive(false);
    }

    public void CheckClose()
    {
        if (m_vCloseDelegate != null)
            ExecDelegate(m_vCloseDelegate);
        else
            End();
    }

    public void InitCharacter()
    {
        if (a_vUserCharacterCtrl is not { } vUnit || m_vUserCharacterDB is not { } vRecord)
            return;

        vUnit.Owner.Find<NavAgent>().OrNone()?.Enabled = false;
        m_vFigure.Turn = 0;
        m_vFigure.Show(vUnit.Owner);
        foreach (var vGear in m_vEquipITEMs?.OfType<KQ_GearItem>() ?? [])
        {
            vRecord.EquipGEAR(vGear);
            vGear.UpdateSTATs();
        }

        vRecord.UpdateSTATs();
        vUnit.ResetGEARs(vRecord);
        vUnit.Owner.SetLayerOfTree(kLayerName);
    }

    public void ClearSLOTs()
    {
        if (a_vUserCharacterCtrl is not { } vUnit)
            return;

        vUnit.UnRegUNIT(false);
        vUnit.Owner.Destroy();
    }

    public void ResetSymbol(string? strGuildName, int iSymbol)
    {
        m_vSymbolMGR.SetActive(iSymbol >= 0 && !string.IsNullOrEmpty(strGuildName));
        if (!m_vSymbolMGR.Active)
            return;

        m_vGuildName.Text = strGuildName!;
        Screen?.ResetGuildSymbol(iSymbol, m_vSymbol.At(0), m_vSymbol.At(1));
    }

    public void UpdateChemiIcon()
    {
        if (m_vUserCharacterDB == null)
            return;

        for (var i = 0; i < m_vChemiIcon.Length; i++)
        {
            // The number of an element's lines is also the id of its rate's row.
            var vRow = m_vUserCharacterDB.a_vChemiLines[i] is > 0 and var iLines ? KQ_ItemChemiData.GetData(iLines) : null;
            m_vChemiIcon[i].SetActive(vRow != null);
            ResetFormatKEY(m_vChemiValue[i], "text_key_ui_format_val_rate", MathF.Round((vRow?.a_fChemiRate ?? 0) * 100, 2));
        }

        m_vChemiTitle.SetActive(m_vChemiIcon.Any(vIcon => vIcon.Active));
    }

    public void OnUserItemInfo(SceneObject? vSlot)
    {
        var ePart = (KQ_EquipPart)m_vUserItemEquipStateCtrl.GetPartsIndex(vSlot);
        if (ePart == KQ_EquipPart.count || m_vUserCharacterDB?.GetGearItem(ePart) is not { } vGear)
            return;

        m_vUserStatInfoCtrl.Close();
        m_vUserItemInfoCtrl.Close();
        m_vUserItemInfoCtrl.ResetItemInfo(vGear, a_vUserCharacterCtrl?.m_strNickName ?? "", null, m_vUserCharacterDB);
    }

    public void OnUserItemInfoClose()
    {
        m_vUserItemInfoCtrl.Close();
        m_vUserStatInfoCtrl.Enable();
    }

    /// <summary>Loads a duel in which the computer plays the viewed hero.</summary>
    public void BattleRequest(KQ_StageCtrl? vStageCTRL)
    {
        KQ_ResMGR.a_inst.ClearBOTs();
        if (m_vUserCharacterDB is not { } vRecord || a_vUserCharacterCtrl is not { } vUnit || !vStageCTRL.Exists())
            return;

        var vStage = Account.GetCharacterDB()?.GetStageDB(vStageCTRL.a_iStageID)?.a_vStageData;
        if (vStage?.a_vStageBotData is not [_, var vPlace, ..])
            return;

        var vSKILLs = vRecord.a_dicSKILLs.Values.Where(IsTakenIntoDuel).ToList();
        if (vRecord.AncientActiveCheck(vRecord) is { } vAncientSkill)
        {
            vSKILLs.Add(vAncientSkill);
            vAncientSkill.UpdateSTATs();
        }

        KQ_ResMGR.a_inst.AddBOT(
            [.. vRecord.a_vGEARs], [.. vSKILLs], [.. vRecord.a_vCOSTUMEITEMs], [.. vRecord.a_dicAncientForce.Values], vRecord.a_lEXP,
            vRecord.a_eGearSetID, m_eClassType, vUnit.m_strNickName, vPlace.a_vPosition, vPlace.a_vRotation, KQ_RelationType.enemy,
            CopyRange, vUnit.m_strGuildName, vUnit.m_iGuildSymbolID);
        vStageCTRL.LoadScene();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        KQ_JoystickCtrl.a_bEnableKeyINPUT = true;
    }

    private static bool IsTakenIntoDuel(KQ_CharSkillBase vSkill) => vSkill.a_vCharSkillData?.a_eGroup switch
    {
        Basic => true,
        TakeDown or AirBorne or Stun or Linked_TakeDown or Linked_AirBorne or Linked_Stun => vSkill.a_IsEquip,
        Passive_Attack or Passive_Defense or Passive_Assistant => vSkill.a_IsLearning,
        _ => false,
    };
}
