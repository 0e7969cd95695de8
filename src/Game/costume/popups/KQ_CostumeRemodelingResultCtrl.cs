namespace Orvane.Game;

/// <summary>Popup that shows the result after a costume was levelled up or upgraded.</summary>
public class KQ_CostumeRemodelingResultCtrl : CostumeUpgradeCtrl
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeRemodelingResultPopupUI;

    [Needed]
    public Label m_vTitle = null!;

    [Needed]
    public Label m_vBeforeTITLE = null!;

    [Needed]
    public Label m_vAfterTITLE = null!;

    /// <summary>Rays in the colour of the new grade.</summary>
    [Needed]
    public Sprite m_vRays = null!;

    /// <summary>Shows the stats of a costume before and after it was levelled up or upgraded.</summary>
    /// <param name="eGrade">The grade before.</param>
    /// <param name="iLevel">The level before.</param>
    public void ResetCTRL(
        KQ_CostumeItem vITEM,
        Callback? vCloseDelegate,
        KQ_ItemGradeType eGrade,
        int iLevel,
        KQ_CostumeRemodelingType eRemodelingType
    )
    {
        m_vITEM = vITEM;
        m_vCloseDelegate = vCloseDelegate;
        if (eRemodelingType == KQ_CostumeRemodelingType.Advancement)
        {
            Sounds.Play("ui_reward");
            ResetFormatKEY(m_vTitle, "text_key_ui_costume_advanced");
            ResetFormatKEY(m_vBeforeTITLE, "text_key_ui_advancement_before");
            ResetFormatKEY(m_vAfterTITLE, "text_key_ui_advancement_after");
        }
        else
        {
            Sounds.Play("ui_forge_good");
            ResetFormatKEY(m_vTitle, "text_key_ui_costume_raised", vITEM.a_iUpgrade - iLevel);
            ResetFormatKEY(m_vBeforeTITLE, "text_key_ui_costume_reinforce_before");
            ResetFormatKEY(m_vAfterTITLE, "text_key_ui_costume_reinforce_after");
        }

        ResetCostumeStatView(vITEM.CopyAt(eGrade, iLevel), vITEM);
        m_vRays.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetRatingColor(vITEM.a_eGrade));
        m_vHeader.m_vItemName.OrNull()?.Colour = m_vRays.Colour;
    }

    public void OnClose() => ExecDelegate(m_vCloseDelegate);
}
