using static Orvane.Game.KQ_SkillGroup;

namespace Orvane.Game;

/// <summary>Profile of another player: their hero, gear and stats, compared with the player's own.</summary>
public partial class KQ_UserInformationCtrl : KQ_SimpleComp
{
    public const string kLayerName = "DefaultEX";

    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Profile/ui_user_information";

    private const float OpponentRange = 12;

    // Index of the opponent's start position in KQ_StageData.a_vStageBotData.
    private const int OpponentPosition = 1;

    [Needed]
    public KQ_UserStatInfoCtrl m_vUserStatInfoCtrl = null!;

    [Needed]
    public KQ_UserItemEquipStateCtrl m_vUserItemEquipStateCtrl = null!;

    [Needed]
    public KQ_UserItemInfoCtrl m_vUserItemInfoCtrl = null!;

    [Needed]
    public KQ_UserShortInfoCtrl m_vUserShortInfoCtrl = null!;

    /// <summary>Widget that displays the hero.</summary>
    [Needed]
    public FigureView m_vFigure = null!;

    /// <summary>Parent of the guild's name and symbol.</summary>
    [Needed]
    public SceneObject m_vSymbolMGR = null!;

    /// <summary>Guild symbol. [0] emblem, [1] frame.</summary>
    [Needed]
    public Sprite[] m_vSymbol = [];

    [Needed]
    public Label m_vGuildName = null!;

    [Needed]
    public SceneObject m_vChemiTitle = null!;

    /// <summary>Rows of the gear chemistry, one for each element. Elements without a bonus are hidden.</summary>
    [Needed]
    public SceneObject[] m_vChemiIcon = [];

    [Needed]
    public Label[] m_vChemiValue = [];

    private long m_lBackUpID;
    private KQ_ClassType m_eClassType;
    private KQ_GearItem?[]? m_vEquipITEMs;
    private KQ_CharacterDB? m_vUserCharacterDB;
    private KQ_CharacterCtrl? m_vUserCharacterCtrl;
    private Callback? m_vCloseDelegate;

    /// <summary>Unit id of the displayed player in the current room. 0 if they are not there.</summary>
    public long a_lBackUpID => m_lBackUpID;

    public KQ_CharacterCtrl? a_vUserCharacterCtrl => m_vUserCharacterCtrl.OrNull();

    /// <summary>Opens the profile. Closes it at once if the record or the unit is missing.</summary>
    /// <param name="vUnit">Created by the caller for this profile only. <see cref="End"/> destroys it.</param>
    /// <param name="lBackUpID">Unit id of the displayed player in the current room, or 0.</param>
    /// <param name="onClose">Runs instead of <see cref="End"/> when the profile closes itself.</param>
    public void Begin(
        KQ_GearItem?[]? vGEARs,
        KQ_ClassType eClass,
        KQ_CharacterDB? vRecord,
        KQ_CharacterCtrl? vUnit,
        long lBackUpID,
        Callback? onClose
    )
    {
        m_vEquipITEMs = vGEARs;
        m_eClassType = eClass;
        m_vUserCharacterDB = vRecord;
        m_vUserCharacterCtrl = vUnit;
        m_lBackUpID = lBackUpID;
        m_vCloseDelegate = onClose;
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
        m_vUserCharacterDB = null;
        m_vUserCharacterCtrl = null;
        Owner.SetActive(false);
    }

    public void CheckClose()
    {
        if (m_vCloseDelegate != null)
            ExecDelegate(m_vCloseDelegate);
        else
            End();
    }

    /// <summary>Displays the hero of the player whose profile is open, with their gear.</summary>
    public void InitCharacter()
    {
        if (a_vUserCharacterCtrl is not { } vUnit || m_vUserCharacterDB is not { } vRecord)
            return;

        vUnit.Owner.Find<NavAgent>().OrNull()?.Enabled = false;
        m_vFigure.Turn = 0;
        m_vFigure.Show(vUnit.Owner);

        foreach (var vGear in m_vEquipITEMs ?? [])
        {
            if (vGear == null)
                continue;

            vRecord.EquipGEAR(vGear);
            vGear.UpdateSTATs();
        }

        vRecord.UpdateSTATs();
        vUnit.ResetGEARs(vRecord);
        vUnit.Owner.SetLayerOfTree(kLayerName);
    }

    /// <summary>Destroys the displayed hero.</summary>
    public void ClearSLOTs()
    {
        if (a_vUserCharacterCtrl is not { } vUnit)
            return;

        vUnit.UnRegUNIT(bEnableUI: false);
        vUnit.Owner.Destroy();
    }

    public void ResetSymbol(string? strGuildName, int iSymbol)
    {
        var bHasGuild = iSymbol >= 0 && !string.IsNullOrEmpty(strGuildName);
        m_vSymbolMGR.SetActive(bHasGuild);
        if (!bHasGuild)
            return;

        m_vGuildName.Text = strGuildName!;
        CurrentScreen?.ResetGuildSymbol(iSymbol, m_vSymbol.At(0), m_vSymbol.At(1));
    }

    /// <summary>
    /// Shows the chemistry bonuses, one for each element. Two matching pieces of gear are joined by a line, and more
    /// lines give a higher bonus.
    /// </summary>
    public void UpdateChemiIcon()
    {
        if (m_vUserCharacterDB == null)
            return;

        var bHasBonus = false;
        for (var i = 0; i < m_vChemiIcon.Length; i++)
        {
            // The id of a chemistry row is the number of lines that it is for.
            var iLines = m_vUserCharacterDB.a_vChemiLines[i];
            var vRow = iLines > 0 ? KQ_ItemChemiData.GetData(iLines) : null;
            m_vChemiIcon[i].SetActive(vRow != null);
            var fPercent = MathF.Round((vRow?.a_fChemiRate ?? 0) * 100, 2);
            ResetFormatKEY(m_vChemiValue[i], "text_key_ui_format_val_rate", fPercent);
            bHasBonus |= vRow != null;
        }

        m_vChemiTitle.SetActive(bHasBonus);
    }

    /// <summary>Replaces the stats with the details of the item in the pressed slot.</summary>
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

    /// <summary>Starts a duel against a copy of the displayed hero that is controlled by the computer.</summary>
    public void BattleRequest(KQ_StageCtrl? vStageCTRL)
    {
        KQ_ResMGR.a_inst.ClearBOTs();
        if (m_vUserCharacterDB is not { } vRecord || a_vUserCharacterCtrl is not { } vUnit || !vStageCTRL.Exists())
            return;

        var vStage = Account.GetCharacterDB()?.GetStageDB(vStageCTRL.a_iStageID)?.a_vStageData;
        var vPlace = vStage?.a_vStageBotData?.ElementAtOrDefault(OpponentPosition);
        if (vPlace == null)
            return;

        var vOpponent = CopyHero(vRecord, vUnit);
        vOpponent.a_vPosition = vPlace.a_vPosition;
        vOpponent.a_vRotation = vPlace.a_vRotation;
        vOpponent.a_eRelationType = KQ_RelationType.enemy;
        vOpponent.a_fRange = OpponentRange;
        KQ_ResMGR.a_inst.AddBOT(vOpponent);
        vStageCTRL.LoadScene();
    }

    private KQ_BOT CopyHero(KQ_CharacterDB vRecord, KQ_CharacterCtrl vUnit) =>
        new()
        {
            a_vBotITEMs = [.. vRecord.a_vGEARs],
            a_vBOTSKILLs = [.. GetDuelSkills(vRecord)],
            a_vBOTCOSTUMEs = [.. vRecord.a_vCOSTUMEITEMs],
            a_vANCIENTs = [.. vRecord.a_dicAncientForce.Values],
            a_lBotExp = vRecord.a_lEXP,
            a_eGearSet = vRecord.a_eGearSetID,
            a_eBotClassType = m_eClassType,
            a_strBotNickName = vUnit.m_strNickName,
            a_strGuildName = vUnit.m_strGuildName,
            a_iGuildSymbolID = vUnit.m_iGuildSymbolID,
        };

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        KQ_JoystickCtrl.a_bEnableKeyINPUT = true;
    }

    private static List<KQ_CharSkillBase> GetDuelSkills(KQ_CharacterDB vRecord)
    {
        var vSkills = vRecord.a_dicSKILLs.Values.Where(IsUsedInDuel).ToList();
        var vAncientSkill = vRecord.AncientActiveCheck(vRecord);
        if (vAncientSkill != null)
        {
            vSkills.Add(vAncientSkill);
            vAncientSkill.UpdateSTATs();
        }

        return vSkills;
    }

    private static bool IsUsedInDuel(KQ_CharSkillBase vSkill) =>
        vSkill.a_vCharSkillData?.a_eGroup switch
        {
            Basic => true,
            TakeDown or AirBorne or Stun or Linked_TakeDown or Linked_AirBorne or Linked_Stun => vSkill.a_IsEquip,
            Passive_Attack or Passive_Defense or Passive_Assistant => vSkill.a_IsLearning,
            _ => false,
        };
}
