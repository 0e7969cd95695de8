using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildBasicType;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

/// <summary>
/// Founding a guild: its symbol, its name and whom it looks for. The choices last as long as the scene.
/// </summary>
public class KQ_GuildCreateInnerFrame : KQ_GuildViewInnerFrameBase
{
    [AssetName(typeof(SceneObject))]
    public const string m_strCustomItem = "Prefabs/UI/Guild/ui_guild_symbol_item";

    private static readonly string[] m_strSelections =
    [
        nameof(OnSymbolMarkSelect),
        nameof(OnSymbolMarkColorSelect),
        nameof(OnSymbolFrameSelect),
        nameof(OnSymbolFrameColorSelect),
    ];

    /// <summary>By <see cref="KQ_GuildSymbolPartType"/>.</summary>
    [Needed]
    public Button[] m_vCustomTabs = [];

    /// <summary>The preview's mark and frame.</summary>
    [Needed]
    public Sprite[] m_vSymbol = [];

    [Needed]
    public ListView m_vCells = null!;

    [Needed]
    public TextField m_vInputGuildName = null!;

    [Needed]
    public Label m_vNameLength = null!,
        m_vNamePreview = null!,
        m_vPriceNotice = null!;

    [Needed]
    public GuildConditions m_vConditions = null!;

    [Needed]
    public PriceButton m_vCreateButton = null!;

    private readonly byte[] m_btSymbolCustom = new byte[(int)KQ_GuildSymbolPartType.Count];
    private KQ_GuildSymbolPartType m_eCurrShowTab;

    private int Symbol => System.Buffers.Binary.BinaryPrimitives.ReadInt32LittleEndian(m_btSymbolCustom);

    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView == null || a_vGUILD != null)
            return;

        OnChangeCustomTab(m_vCustomTabs[(int)m_eCurrShowTab]);
        ResetinnerLables();
        if (m_vInputGuildName.Text == "")
            SuggestName();
    }

    public void ResetinnerLables()
    {
        var strStage = StageNameOf(TryCreateRequireStage);
        m_vInputGuildName.MaxLength = Basic(GuildNameMaxlen);
        UpdateGuildNameLength(m_vInputGuildName);
        m_vPriceNotice.Owner.SetActive(strStage != "");
        ResetFormatKEY(
            m_vPriceNotice,
            HasCleared(TryCreateRequireStage) ? "text_key_guild_price_notice" : "text_key_ui_create_guild_price_notice",
            Basic(CreatePrice),
            strStage
        );
        m_vConditions.ResetLabels();
        m_vCreateButton.Show(Basic(CreatePrice));
    }

    public void UpdateGuildNameLength(TextField vInput)
    {
        ResetFormatKEY(m_vNameLength, "text_key_ui_format_val_per_val", vInput.Text.Length, Basic(GuildNameMaxlen));
        ResetFormatKEY(m_vNamePreview, PlainFormatKey, vInput.Text);
    }

    /// <summary>Only the service can tell whether a name is taken, and does so at the founding.</summary>
    public void OnGuildNameDuplicationCheck(TextField? vInput) => vInput.OrNull()?.Text = "";

    public void OnChangeCustomTab(Button vTab)
    {
        m_eCurrShowTab = (KQ_GuildSymbolPartType)Array.IndexOf(m_vCustomTabs, vTab);
        Array.ForEach(m_vCustomTabs, vOne => vOne.Chosen = vOne == vTab);
        EntryCustom();
        DrawSymbol(Symbol, m_vSymbol);
    }

    public void EntryCustom()
    {
        var (ePart, vRows) = (m_eCurrShowTab, m_dicSymbolDATA[m_eCurrShowTab]);
        m_vCells.Show(vRows.Count, (KQ_GuildSymbolItemCtrl vCell, int iPlace) =>
            vCell.ResetITEM(
                vRows[iPlace],
                m_btSymbolCustom[(int)ePart] == iPlace,
                CreateEventDelegate(this, m_strSelections[(int)ePart], (byte)iPlace)
            )
        );
    }

    public void OnSymbolMarkSelect(byte btPlace) => Select(KQ_GuildSymbolPartType.Mark, btPlace);

    public void OnSymbolMarkColorSelect(byte btPlace) => Select(KQ_GuildSymbolPartType.Mark_color, btPlace);

    public void OnSymbolFrameSelect(byte btPlace) => Select(KQ_GuildSymbolPartType.Frame, btPlace);

    public void OnSymbolFrameColorSelect(byte btPlace) => Select(KQ_GuildSymbolPartType.Frame_color, btPlace);

    /// <summary>
    /// On one that was suggested, a gamepad's A brings another. Whoever has written one may still choose the rest.
    /// </summary>
    public void OnGuildNameEntered()
    {
        if (SuggestName())
            return;
        m_vInputGuildName.Blur();
        FocusOrder.MoveFocusTo(m_vCreateButton.m_vButton.Owner);
    }

    [Irreversible]
    public void OnTryGuildCreate(TextField vInput)
    {
        var (strName, strStage) = (vInput.Text.Trim(), StageNameOf(TryCreateRequireStage));
        if (strName == "" || strName.Length > Basic(GuildNameMaxlen))
        {
            ShowMessage("text_key_guild_name_over_len");
        }
        else if (strStage != "" && !HasCleared(TryCreateRequireStage))
        {
            ShowMessage("text_key_ui_guild_create_require", strStage);
        }
        else
        {
            var (iRegion, btType, btLevel) = m_vConditions.Chosen;
            Request(
                Account.DoAPI_CREATE_GUILD(
                    Basic(CreatePrice),
                    strName,
                    KQ_GuildType.normal,
                    Symbol,
                    iRegion,
                    btType,
                    btLevel
                )
            );
        }
    }

    /// <summary>Whoever has no letters at hand finds a name there. False if he has, or has written one.</summary>
    private bool SuggestName()
    {
        if (!Input.IsUsingGamepad || m_vInputGuildName.Text != "" && !m_vInputGuildName.IsSuggested)
            return false;

        m_vInputGuildName.Suggest(
            $"{Localization.Get($"text_key_guild_suggested_{KQ_Util.Random(8)}")} {KQ_Util.Random(10, 100)}"
        );
        return true;
    }

    private void Select(KQ_GuildSymbolPartType ePart, byte btPlace)
    {
        m_btSymbolCustom[(int)ePart] = btPlace;
        m_vCells.Refresh();
        DrawSymbol(Symbol, m_vSymbol);
    }
}
