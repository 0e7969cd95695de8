/*
 * Reports sprites that show "keycap" although their own object has no Keycap component, even if
 * they are inactive.
 */
namespace Orvane.Content;

internal static class KeycapCheck
{
    public static IEnumerable<string> FindMistakes(SceneObject layout) =>
        from sprite in layout.FindAll<Sprite>(alsoInactive: true)
        where sprite.SpriteName == "keycap" && !sprite.Owner.Get<Keycap>().Exists()
        select $"\"{sprite.Owner.Name}\" shows the same key to all players: use a <keycap> instead";
}
