/*
 * Builds the request values for learning, raising and equipping a skill, taking the skill's ID
 * from the hero's own record.
 */
using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class SkillSamples
{
    [Sample(KQ_API.kq_skill_learn)]
    public static object Learn(Caller caller) =>
        caller.ChangeAccount(
            (hero, _) =>
            {
                // First throws if the hero has learned no passive attack skill.
                var skill = hero
                    .Record.GetBySkillGroups(KQ_SkillGroup.Passive_Attack)
                    .First(passive => passive.a_IsLearning);

                // The hero forgets the skill, so that the call can teach it.
                skill.a_IsLearning = false;
                return new { iSkillID = skill.a_iID, btUseCost = KQ_AccountCtrl.PayGold };
            }
        );

    /// <summary>
    /// Both calls need only a skill ID, so one method serves them with the skill in the stun slot.
    /// </summary>
    [Sample(KQ_API.kq_skill_statup)]
    [Sample(KQ_API.kq_skill_equip)]
    public static object Change(Caller caller) =>
        caller.ChangeAccount(
            (hero, _) => new { iSkillID = hero.Record.GetSKILL((KQ_SkillSLOT)KQ_SkillGroup.Stun)!.a_iID }
        );
}
