namespace Orvane.Game;

// Names for the places in the window's arrays, and methods that show and hide parts by these names. Each layout can
// leave places empty.
public partial class KQ_ResultCtrl
{
    public enum eSuccessGroups
    {
        btt_go_lobby,
        btt_retry_stage,
        btt_next_stage_enable,
        btt_next_stage_disable,
        perfect,
        good,
        notbad,
        magnification,
        btt_next_stage,
        btt_retry_kaya,
        btt_retry_raid,
        btt_retry_daily,
        btt_halcon_buy,
        count,
    }

    public enum eDeathGroups
    {
        death_label,
        btt_revival_enable,
        btt_revival_disable,
        exit,
        btt_give_up,
        btt_free_rivival,
        death_msg_label,
        count,
    }

    public enum eFailGroups
    {
        btt_go_lobby,
        btt_retry_stage,
        btt_prev_stage_enable,
        btt_prev_stage_disable,
        btt_go_skill,
        btt_go_shop,
        btt_go_inven,
        fail,
        btt_retry_raid,
        btt_retry_kaya,
        rtr_cant_revival,
        rtr_cant_revival_label,
        count,
    }

    public enum ePauseGroups
    {
        btt_exit,
        btt_device_setup,
        btt_resume,
        count,
    }

    public enum eLabelGroups
    {
        Title,
        playtime,
        level,
        currentexp,
        exp,
        gold,
        merit,
        death_title,
        death_ask,
        death_counter,
        death_caution,
        fail,
        revival_cost_enable,
        revival_cost_disable,
        exp_title,
        gold_title,
        magnification,
        death_pve,
        current_timer,
        merit_title,
        retry_item,
        plunder_score_title,
        personal_terri_point_title,
        plunder_score_value,
        personal_terri_point_value,
        reward_label,
        battlefield_explain,
        plunder_notice,
        subjugate_explain,
        public_notice,
        gauge_halcon,
        gauge_need,
        gauge_up_grade,
        gauge_current_grade,
        public_top,
        remain_level_reward,
        countdown_and_exit,
        real_time_raid_mercenary_point_value,
        mercenary_point_value,
        count,
    }

    /// <summary>Waves of a territory that the guild has won.</summary>
    public enum KQ_TerritoryStepType
    {
        nothing,
        first,
        second,
        clear,
    }

    public enum KQ_Sprite
    {
        gauge_reward_icon,
    }

    public enum KQ_m_FreeFightValueType
    {
        main_continuity_kill,
        grade,
        point,
        accrue_kill,
        continuity_kill,
        continuity_kill_failure,
        melee_attack_count,
    }

    public virtual SceneObject? GetSuccessUI(eSuccessGroups eGroup) => m_vSuccessGroups.At((int)eGroup);

    public virtual SceneObject? GetDeathUI(eDeathGroups eGroup) => m_vDeathGroups.At((int)eGroup);

    public virtual SceneObject? GetFailUI(eFailGroups eGroup) => m_vFailGroups.At((int)eGroup);

    public virtual SceneObject? GetPauseUI(ePauseGroups eGroup) => m_vPauseGroups.At((int)eGroup);

    public virtual Label? GetLabels(eLabelGroups eLabel) => m_vLabels.At((int)eLabel);

    public Sprite? GetSprite(KQ_Sprite eSprite) => m_vSprite.At((int)eSprite);

    /// <summary>Hides everything that belongs to a certain outcome.</summary>
    public virtual void ResetAllGroups() =>
        Hide(m_vSuccessGroups, m_vDeathGroups, m_vFailGroups, m_vPauseGroups, m_vNote);

    /// <summary>Shows parts of the window.</summary>
    internal void Show(params ReadOnlySpan<Part> vParts) => SetPartsActive(true, vParts);

    /// <summary>Hides parts of the window.</summary>
    internal void Hide(params ReadOnlySpan<Part> vParts) => SetPartsActive(false, vParts);

    /// <summary>Shows or hides parts of the window. A part can consist of several parts or objects.</summary>
    internal void SetPartsActive(bool bShown, params ReadOnlySpan<Part> vParts)
    {
        foreach (var vPart in vParts)
        {
            if (vPart.Thing is Part[] vSeveralParts)
                SetPartsActive(bShown, vSeveralParts);
            else if (vPart.Thing is SceneObject?[] vObjects)
                Array.ForEach(vObjects, vObject => vObject.OrNull()?.SetActive(bShown));
            else
                FindObject(vPart).OrNull()?.SetActive(bShown);
        }
    }

    /// <summary>Writes a text into the label of a part.</summary>
    internal void Write(Part vPart, string strKEY, params object?[] vPARAMs)
    {
        var vLabel = FindObject(vPart).OrNull()?.Find<Label>(alsoInactive: true);
        ResetFormatKEY(vLabel, strKEY, vPARAMs);
    }

    /// <summary>Returns the scene object of a part, or null if the layout does not have it.</summary>
    private SceneObject? FindObject(Part vPart) =>
        vPart.Thing switch
        {
            eSuccessGroups eGroup => GetSuccessUI(eGroup),
            eDeathGroups eGroup => GetDeathUI(eGroup),
            eFailGroups eGroup => GetFailUI(eGroup),
            ePauseGroups eGroup => GetPauseUI(eGroup),
            eLabelGroups eLabel => GetLabels(eLabel).OrNull()?.Owner,
            Component vComponent => vComponent.OrNull()?.Owner,
            var vObject => vObject as SceneObject,
        };

    /// <summary>True if a part exists and is shown.</summary>
    private bool IsActive(Part vPart) => FindObject(vPart).OrNull() is { Active: true };

    /// <summary>
    /// Part of the window that can be shown and hidden: a place in one of its arrays, an object, a component, or
    /// several of these. All of them convert to this type automatically.
    /// </summary>
    internal readonly struct Part
    {
        private Part(object? vThing) => Thing = vThing;

        public object? Thing { get; }

        public static implicit operator Part(eSuccessGroups eGroup) => new(eGroup);

        public static implicit operator Part(eDeathGroups eGroup) => new(eGroup);

        public static implicit operator Part(eFailGroups eGroup) => new(eGroup);

        public static implicit operator Part(ePauseGroups eGroup) => new(eGroup);

        public static implicit operator Part(eLabelGroups eLabel) => new(eLabel);

        public static implicit operator Part(SceneObject? vObject) => new(vObject);

        public static implicit operator Part(Component? vComponent) => new(vComponent);

        public static implicit operator Part(SceneObject?[]? vObjects) => new(vObjects);

        public static implicit operator Part(Part[] vRow) => new(vRow);
    }
}
