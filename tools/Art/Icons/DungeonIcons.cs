/*
 * Maps names of mission and card icons to recipes. Most of the drawing is in two private helpers:
 * `King` draws a complete horned and crowned head from a few shapes and colours, while `Card`
 * draws only an empty framed card, on which the recipe then puts its own emblem. Reading `All`
 * builds a new table and draws nothing until a recipe is run.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

internal static class DungeonIcons
{
    /// <summary>
    /// The recipes for kings give only the right half of the face and the right horn, because
    /// `King` mirrors both. Path strings joined with + form one path.
    /// </summary>
    public static IconRecipes All =>
        new()
        {
            ["mission_icon_9-2"] = pen =>
                pen.King(
                    Blue,
                    skin: Slate,
                    halfOfFace: "M0 -8H10L19 -20 20 2 9 12 5 25",
                    horn: "M10 -10 20 -16 16 " + "-21 28 -28 24 -18 27 -13Z"
                ),
            ["mission_icon_9-3"] = pen =>
                pen.King(
                    Green,
                    skin: Obsidian,
                    halfOfFace: "M0 -9Q18 -9 18 5Q17 15 8 16L6 26 2 17",
                    horn: "M14 -2 27 -14 29 10 25 -5 16 6Z"
                ),
            ["mission_icon_9-4"] = pen =>
                pen.King(
                    Violet,
                    skin: Ivory,
                    halfOfFace: "M0 -9Q17 -9 16 5Q16 12 9 14L8 24",
                    horn: "M10 20 16 4 28 " + "-6 25 20Z"
                ),
            ["mission_icon_9-5"] = pen =>
                pen.King(
                    Fire,
                    skin: Red,
                    halfOfFace: "M0 -9Q15 -9 16 4Q13 17 0 25",
                    horn: "M12 2Q32 -2 22 -24Q22 " + "-10 10 -8Z"
                ),
            ["mission_icon_9-6"] = pen =>
                pen.King(Teal, skin: Ice, halfOfFace: "M0 -9H14L17 -5V17L12 23", horn: "M14 14 16 -4 27 -16 25 8Z"),
            ["card_weapon_gold"] = pen => pen.Card(Red).At(0, 0, scale: 0.7f).Sword(),
            ["card_armor_n_weapon_gold"] = pen =>
                pen.Card(Blue)
                    .RoundedPart(Symmetric("M0 -10Q5 -10 6 -15L14 -11 12 -1 9 -2 8 8 11 15"), Steel)
                    .Jewel(0, -1, size: 4, material: Gold),
            ["card_sub_armor_gold"] = pen => pen.Card(Green).At(0, 0, scale: 0.56f).Fist(Steel),
            ["card_accessory_gold"] = pen =>
                pen.Card(Violet)
                    .Line(Circle(0, 5, radius: 9), Gold.Bright, thickness: 4)
                    .Jewel(0, -7, size: 7, material: Teal),
        };

    /// <summary>
    /// Draws from back to front: disc, horns, face, eyes and mouth, crown. The horns come before
    /// the face so that it covers their roots. `halfOfFace` must start on the axis x = 0, or the
    /// mirrored halves do not meet there. Eyes and mouth have fixed coordinates, with eyes out to x
    /// = 13 and a mouth around y = 12 to 15, so a new face must be large enough to hold them.
    /// `element` colours the disc, the eyes and the crown.
    /// </summary>
    private static Pen King(this Pen pen, IconMaterial element, IconMaterial skin, string halfOfFace, string horn) =>
        pen.Disc(element)
            .BothSides(side => side.FacetedPart(horn, Obsidian))
            .InFront()
            .RoundedPart(Symmetric(halfOfFace), skin)
            .BothSides(side => side.Fill("M2 5 13 -1 11 8Z", Ink).Fill("M5 5 11 2 10 6Z", element.Light))
            .Line("M-5 14 -2 12 0 15 2 12 5 14", Ink, thickness: 1.5f)
            .InFront()
            .At(0, -16, scale: 0.5f)
            .Crown(element);

    /// <summary>
    /// The gold frame reaches 21 by 28 units from the centre and the field 17 by 24, which leaves a
    /// border of 4. The returned pen is already in front, so the caller's emblem lies on top of the
    /// field.
    /// </summary>
    private static Pen Card(this Pen pen, IconMaterial field) =>
        pen.RoundedPart(Symmetric("M0 -28H17L21 -24V24L17 28"), Gold)
            .Trim(Symmetric("M0 -24H15L17 " + "-22V22L15 24"), field)
            .InFront();
}
