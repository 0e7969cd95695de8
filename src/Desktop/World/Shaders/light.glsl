// Values of the material, in the order of WorldRenderer.MaterialLook.
uniform vec4 look[6];

#define TINT look[0]
#define FLASH look[1]
#define DISSOLVED look[2].x
#define RIM_STRENGTH look[2].y
#define GLOW look[2].z
#define GRAIN look[2].w
#define SCROLL look[3].xy
#define COVERS look[3].z
#define DYED look[3].w
#define CLOTH_DYE look[4].rgb
#define PLATE_DYE look[5].rgb

// Returns the light of all lamps at a position.
vec3 lamps(vec3 world, vec3 normal) {
    vec3 sum = vec3(0.0);
    for (int i = 0; i < LAMP_COUNT; i++) {
        vec4 place = scene[FIRST_LAMP + i * 2];
        vec3 toLamp = place.xyz - world;
        float square = dot(toLamp, toLamp) + 0.01;
        float reach = saturate(1.0 - square * place.w);
        float facing = saturate(dot(normal, toLamp) * inversesqrt(square) * 0.75 + 0.25);
        sum += scene[FIRST_LAMP + i * 2 + 1].rgb * (reach * reach * reach * facing);
    }
    return sum;
}

// Returns the light that a point in shadow reflects. fromSun is what the sun adds if there is no shadow.
// surface: how metallic, smooth and glowing the point is. open: how much of the sky the point sees, from 0 in a crack to 1.
vec3 shade(vec3 albedo, vec3 normal, vec3 world, vec3 surface, float open, vec3 lampLight, out vec3 fromSun) {
    vec3 toEye = normalize(EYE - world);
    float facingSun = dot(normal, TO_SUN);
    float edge = 1.0 - saturate(dot(normal, toEye));
    float upward = normal.y * 0.5 + 0.5;

    vec3 warmth = vec3(0.10, 0.055, 0.04) * saturate(1.0 - abs(facingSun) * 2.0);
    vec3 matte = albedo * (1.0 - surface.x * 0.55);
    fromSun = matte * SUN * (smoothstep(-0.12, 0.95, facingSun) * mix(0.79, 1.05, open) + warmth);
    vec3 light = matte * (mix(GROUND_FILL, SKY_FILL, upward) * open + lampLight);

    // The usual formula for highlights has a power. This one looks the same and is much faster without a graphics card.
    vec3 mirrored = reflect(-toEye, normal);
    float aim = saturate(dot(mirrored, TO_SUN));
    float spread = 1.0 + (1.0 - aim) * mix(1.5, 12.0, surface.y);
    spread *= spread;
    float gleam = aim * surface.y * (0.2 + surface.y) / (spread * spread);
    vec3 surroundings = mix(GROUND_FILL * 0.7, SKY_FILL * 1.7, smoothstep(-0.25, 0.35, mirrored.y));
    surroundings += SUN * 0.55 * smoothstep(0.55, 0.95, aim);
    vec3 shine = mix(vec3(0.06), albedo * 1.6, surface.x);
    float rim = edge * edge * edge;
    fromSun += shine * SUN * gleam * 2.6;
    light += shine * surroundings * surface.x * open * (0.55 + 0.9 * rim);

    light += RIM * (albedo * 0.6 + 0.4) * (rim * edge * RIM_STRENGTH * (0.35 + 0.65 * upward) * mix(0.5, 1.0, open));
    return light + albedo * (surface.z * 3.2) + FLASH.rgb * FLASH.a * (albedo * 2.5 + 0.06 + rim * 2.0);
}

// Returns the position of a point in the sun's shadow map, from -1 to 1. The point is moved away from its surface. Otherwise the
// surface would have a shadow of itself.
vec3 inShadowMap(vec3 world, vec3 normal) {
    float slope = 1.0 - saturate(dot(normal, TO_SUN));
    return (vec4(world + normal * (0.035 + 0.05 * slope), 1.0) * shadowMatrix).xyz;
}
