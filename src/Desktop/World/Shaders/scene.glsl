// Values for the picture of one camera, in the order of SceneUniforms.
uniform vec4 scene[29];
uniform mat4 viewProjection;
uniform mat4 shadowMatrix;

#define EYE scene[0].xyz
#define TIME scene[0].w
#define TO_SUN scene[1].xyz
#define SHADOW_TEXEL scene[1].w
#define SUN scene[2].rgb
#define CLOUDS scene[2].w
#define SKY_FILL scene[3].rgb
#define GROUND_FILL scene[4].rgb
#define RIM scene[5].rgb
#define FOG scene[6].rgb
#define FOG_START scene[6].w
#define FOG_AT_SUN scene[7].rgb
#define FOG_DENSITY scene[7].w
#define ZENITH scene[8].rgb
#define WIND scene[9].xy
#define LAMP_COUNT int(scene[9].z)
#define SUBJECT scene[10].xy
#define SUBJECT_RADIUS scene[10].z
#define SUBJECT_DEPTH scene[10].w
#define SUBJECT_FEET scene[11].x
#define SUBJECT_SLIMNESS scene[11].y
#define SUBJECT_SHADE scene[11].z
#define SUBJECT_FRONT scene[11].w
#define SUBJECT_BACK scene[12].x
#define GROUND_DEPTH scene[12].y
#define GROUND_BEHIND scene[12].z
#define GROUND_BEFORE scene[12].w
#define FIRST_LAMP 13

float saturate(float value) { return clamp(value, 0.0, 1.0); }

// Converts an amount of light into a colour on the screen. Like a film, it keeps details in dark and bright places. It also makes colours
// stronger, dark ones cooler and bright ones warmer.
vec3 develop(vec3 light) {
    vec3 c = max(light * 0.92 - 0.003, 0.0);
    c = c * (6.2 * c + 0.5) / (c * (6.2 * c + 1.7) + 0.06);
    float luma = dot(c, vec3(0.299, 0.587, 0.114));
    c = clamp(mix(vec3(luma), c, 1.14), 0.0, 1.0);
    c = mix(c, c * c * (3.0 - 2.0 * c), 0.38);
    return c * mix(vec3(0.94, 0.98, 1.06), vec3(1.04, 1.01, 0.95), smoothstep(0.15, 0.75, luma));
}

// Returns the colour of the fog in a direction.
vec3 horizon(vec3 direction) {
    float sunward = saturate(dot(direction, TO_SUN));
    return mix(FOG, FOG_AT_SUN, sunward * sunward * sunward * sunward);
}

// Returns the colour of the fog in front of a point. The alpha says how much of the point it hides.
vec4 fogAt(vec3 world) {
    vec3 away = world - EYE;
    float range = length(away);
    return vec4(horizon(away / range), 1.0 - exp(-max(range - FOG_START, 0.0) * FOG_DENSITY));
}
