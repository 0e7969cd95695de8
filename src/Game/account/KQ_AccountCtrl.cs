namespace Orvane.Game;

/// <summary>
/// The account of the player: who they are and what they own. It sends the web calls that load or change the account.
/// Features add their parts in their own folders. See README.md in this folder.
/// </summary>
public partial class KQ_AccountCtrl : KQ_Component
{
    /// <summary>Number of heroes that an account can have.</summary>
    public const byte m_btSlotCount = 3;

    /// <summary>Tells the service that this is the desktop client.</summary>
    public const byte m_btPlatformID = 2;

    // Names of columns in the replies of the service.
    public const string m_strIconSizeKEY = "Icon Size";
    public const string m_strResourceTypeKEY = "Type";
    public const string m_strResourceCountKEY = "Count";
    public const string m_strResourceTimeKEY = "MaxTime";
    public const string m_strStageIDKEY = "Stage ID";
    public const string m_strSkillIDKEY = "Skill ID";
    public const string m_strGearSetKEY = "Gear SET";
    public const string m_strItemIDKEY = "Item ID";
    public const string m_strMissionIDKEY = "Mission ID";
    public const string m_strReleaseGUIDKEY = "Release GUID";
    public const string m_strItemOptionCount = "OptionCOUNT";
    public const string m_strItemOptionID = "OptionID";
    public const string m_strVerFILE = "File Version";
    public const string m_strVerAPI = "API Version";
    public const string m_strTableTypeKEY = "Table Type";
    public const string m_strValuesKEY = "Values";
    public const string m_strDeviceIDKEY = "Device ID";
    public const string m_strGameDBKEY = "Game DB";
    public const string m_strClassKEY = "Class ID";
    public const string m_strExpKEY = "lEXP";
    public const string m_strIsEquipSkill = "IsEquip";
    public const string m_strSlotIndex = "Slot Index";

    /// <summary>What the current request does next. Reply handlers and the buttons of questions set it.</summary>
    public STEP m_eSTEP = STEP.Count;

    /// <summary>True if the current or last request has failed. Its callback does not run then.</summary>
    public bool m_bAPIResultFail;

    /// <summary>True while an update, a load or a save runs. All others wait until it ends.</summary>
    public bool m_bAPIProcess;

    // True while the end of a stage is being reported, by kind of call.
    public bool m_bAPI_STAGE_RESULT_MISSION;
    public bool m_bAPI_PVE_STAGE_RESULT;
    public bool m_bAPI_STAGE_RESULT;
    public long m_lVerFILE;
    public long m_lVerAPI;

    private KQ_AccountType m_eAccountType;
    private string m_strAccountID = "";
    private string m_strNickName = "";
    private long m_lSerialNO;
    private bool m_bVIP;
    private KQ_InventoryIconType m_eInventoryIconType;
    private bool m_bMissionArchive;
    private int m_iUsedBoostGold;
    private int m_iUsedBoostEXP;
    private int m_iUsedBoostItem;
    private int m_iUsePotionCount;
    private int m_iLevelupMail;
    private bool m_bDBSync = true;
    private string m_strGameDB = "";

    public static byte a_btPlatformID => m_btPlatformID;

    public KQ_AccountType a_eAccountType
    {
        get => m_eAccountType;
        set => m_eAccountType = value;
    }

    /// <summary>The id with which the player signs in. Nobody else may know it, so the log masks it.</summary>
    public string a_strAccountID
    {
        get => m_strAccountID;
        set
        {
            m_strAccountID = value;
            Log.Mask(value);
        }
    }

    public string a_strNickName
    {
        get => m_strNickName;
        set => m_strNickName = value;
    }

    /// <summary>The number of the account.</summary>
    public long a_lSerialNO
    {
        get => m_lSerialNO;
        set => m_lSerialNO = value;
    }

    public bool a_bVIP
    {
        get => m_bVIP;
        set => m_bVIP = value;
    }

    public KQ_InventoryIconType a_eInventoryIconType
    {
        get => m_eInventoryIconType;
        set => m_eInventoryIconType = value;
    }

    /// <summary>True if the player can claim the reward of a mission.</summary>
    public bool a_bMissionArchive
    {
        get => m_bMissionArchive;
        set => m_bMissionArchive = value;
    }

    public int a_iUsedBoostGold
    {
        get => m_iUsedBoostGold;
        set => m_iUsedBoostGold = value;
    }

    public int a_iUsedBoostEXP
    {
        get => m_iUsedBoostEXP;
        set => m_iUsedBoostEXP = value;
    }

    public int a_iUsedBoostItem
    {
        get => m_iUsedBoostItem;
        set => m_iUsedBoostItem = value;
    }

    /// <summary>Potions that the hero has used in the current stage. The service is told at the end.</summary>
    public int a_iUsePotionCount
    {
        get => m_iUsePotionCount;
        set => m_iUsePotionCount = value;
    }

    /// <summary>The hint about new mail that the player has not seen yet. 0 for none.</summary>
    public int a_iLevelupMail
    {
        get => m_iLevelupMail;
        set => m_iLevelupMail = value;
    }

    /// <summary>
    /// False if the account may differ from that of the service. It must then be loaded before the next change.
    /// </summary>
    public bool a_bDBSync
    {
        get => m_bDBSync;
        set => m_bDBSync = value;
    }

    /// <summary>The number of the database with the account, such as "01". Web calls send it as "TOKEN".</summary>
    public string a_strGameDB => m_strGameDB;

    protected override void OnCreate()
    {
        base.OnCreate();
        m_strAccountID = Device.Current.Id;
    }
}
